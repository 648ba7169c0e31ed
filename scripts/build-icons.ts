/**
 * Draws the app's icons from an open icon set: `npx tsx scripts/build-icons.ts`.
 * Every icon becomes one path on a grid of 24. To add one, name it here after what it shows or does.
 */
import { readFileSync, writeFileSync } from 'node:fs';

interface Source {
  /** Its name in the icon set. */
  from: string;
  /** Where it stands in the icon font that the screens were designed with. */
  codePoints?: number[];
  /** Solid instead of outlined; a name fills only that icon's shape. */
  filled?: true | string;
}

const icons: Record<string, Source> = {
  add: { from: 'plus', codePoints: [0xe007] },
  addImage: { from: 'image-plus', codePoints: [0xe004] },
  addMore: { from: 'circle-plus' },
  appSettings: { from: 'settings', codePoints: [0xe008] },
  arrowRight: { from: 'arrow-right', codePoints: [0xe00a] },
  back: { from: 'chevron-left', codePoints: [0xe021] },
  backspace: { from: 'delete', codePoints: [0xe011] },
  bank: { from: 'landmark', codePoints: [0xe000] },
  banknote: { from: 'banknote', codePoints: [0xe063] },
  bell: { from: 'bell', codePoints: [0xe05f, 0xe060] },
  bellRinging: { from: 'bell-ring', codePoints: [0xe05e] },
  block: { from: 'ban', codePoints: [0xe012] },
  calendarUnavailable: { from: 'calendar-x', codePoints: [0xe038] },
  camera: { from: 'camera', codePoints: [0xe06e] },
  cameraOff: { from: 'camera-off', codePoints: [0xe05d] },
  car: { from: 'car', codePoints: [0xe02f] },
  certified: { from: 'badge-check', codePoints: [0xe097] },
  check: { from: 'check', codePoints: [0xe020] },
  chevronDown: { from: 'chevron-down', codePoints: [0xe04a] },
  chevronUp: { from: 'chevron-up', codePoints: [0xe04b] },
  circle: { from: 'circle', codePoints: [0xe078] },
  clear: { from: 'circle-x', codePoints: [0xe019] },
  clock: { from: 'clock', codePoints: [0xe080, 0xe081] },
  close: { from: 'x', codePoints: [0xe025] },
  comment: { from: 'message-circle', codePoints: [0xe01d] },
  contact: { from: 'contact', codePoints: [0xe029] },
  copy: { from: 'copy', codePoints: [0xe02a] },
  coupon: { from: 'ticket-percent', codePoints: [0xe028] },
  delete: { from: 'trash-2', codePoints: [0xe02d] },
  document: { from: 'file-text', codePoints: [0xe02e] },
  done: { from: 'circle-check-big', codePoints: [0xe092] },
  dot: { from: 'circle', codePoints: [0xe023], filled: true },
  edit: { from: 'square-pen', codePoints: [0xe034] },
  emoji: { from: 'smile' },
  error: { from: 'circle-alert', codePoints: [0xe035, 0xe036] },
  failure: { from: 'circle-x', codePoints: [0xe01a, 0xe01b] },
  flash: { from: 'zap', codePoints: [0xe03e] },
  flashOff: { from: 'zap-off', codePoints: [0xe03f] },
  headset: { from: 'headset', codePoints: [0xe08e] },
  heart: { from: 'heart', codePoints: [0xe03b, 0xe03c] },
  heartFilled: { from: 'heart', codePoints: [0xe03d], filled: true },
  hourglass: { from: 'hourglass', codePoints: [0xe044] },
  idCard: { from: 'id-card', codePoints: [0xe00c] },
  image: { from: 'image', codePoints: [0xe013, 0xe046] },
  images: { from: 'images', codePoints: [0xe06f] },
  info: { from: 'info', codePoints: [0xe048, 0xe049] },
  keyboard: { from: 'keyboard' },
  location: { from: 'map-pin', codePoints: [0xe050, 0xe051] },
  lock: { from: 'lock', codePoints: [0xe053] },
  markAllRead: { from: 'check-check', codePoints: [0xe09d] },
  menu: { from: 'menu', codePoints: [0xe057] },
  more: { from: 'ellipsis', codePoints: [0xe058] },
  moreVertical: { from: 'ellipsis-vertical', codePoints: [0xe059] },
  negotiation: { from: 'messages-square', codePoints: [0xe041] },
  person: { from: 'user', codePoints: [0xe067, 0xe069] },
  phone: { from: 'smartphone', codePoints: [0xe06b] },
  phoneCall: { from: 'phone-call', codePoints: [0xe06c] },
  privacy: { from: 'shield-alert', codePoints: [0xe074] },
  qrCode: { from: 'qr-code', codePoints: [0xe076] },
  receipt: { from: 'receipt-text', codePoints: [0xe079] },
  refresh: { from: 'rotate-cw', codePoints: [0xe07c] },
  refund: { from: 'badge-japanese-yen', codePoints: [0xe02b] },
  relocate: { from: 'locate-fixed', codePoints: [0xe05b] },
  remove: { from: 'minus', codePoints: [0xe07d] },
  report: { from: 'flag', codePoints: [0xe07e] },
  review: { from: 'clipboard-clock', codePoints: [0xe064] },
  search: { from: 'search', codePoints: [0xe083] },
  send: { from: 'send', codePoints: [0xe084, 0xe085] },
  service: { from: 'hand-heart' },
  shield: { from: 'shield', codePoints: [0xe087] },
  shieldCheck: { from: 'shield-check', codePoints: [0xe096] },
  simCard: { from: 'card-sim', codePoints: [0xe088] },
  star: { from: 'star', codePoints: [0xe08a] },
  starFilled: { from: 'star', codePoints: [0xe08c], filled: true },
  starHalf: { from: 'star', codePoints: [0xe08b], filled: 'star-half' },
  success: { from: 'circle-check', codePoints: [0xe01e, 0xe01f] },
  swap: { from: 'arrow-left-right', codePoints: [0xe08f] },
  switchCamera: { from: 'switch-camera', codePoints: [0xe017] },
  sync: { from: 'refresh-cw', codePoints: [0xe010, 0xe090] },
  thumbDown: { from: 'thumbs-down', codePoints: [0xe093] },
  thumbUp: { from: 'thumbs-up', codePoints: [0xe094] },
  timer: { from: 'timer', codePoints: [0xe095] },
  unfollow: { from: 'user-minus', codePoints: [0xe068] },
  voice: { from: 'audio-lines' },
  wallet: { from: 'wallet', codePoints: [0xe002] },
  warning: { from: 'triangle-alert', codePoints: [0xe09b] },
};

type Shape = [tag: string, attributes: Record<string, string>];

const shapes: Record<string, Shape[]> = JSON.parse(
  readFileSync('node_modules/lucide-static/icon-nodes.json', 'utf8'),
);

function outline(name: string) {
  const found = shapes[name] ?? shapesOfFile(name);
  return found.map(pathOf).join('');
}

/** The set keeps icons under their older names as files alone. */
function shapesOfFile(name: string): Shape[] {
  const svg = readFileSync(`node_modules/lucide-static/icons/${name}.svg`, 'utf8');
  return [...svg.matchAll(/<(path|circle|rect|line|ellipse|polyline) ([^>]*)\/>/g)].map(
    ([, tag, attributes]) => [
      tag as string,
      Object.fromEntries(
        [...(attributes as string).matchAll(/([\w-]+)="([^"]*)"/g)].map(([, key, value]) => [key, value]),
      ),
    ],
  );
}

function pathOf([tag, attributes]: Shape) {
  const number = (name: string) => Number(attributes[name] ?? 0);
  switch (tag) {
    case 'path':
      // Joined to another path, a leading "m" would count from where that one ended.
      return (attributes.d as string).replace(
        /^m(-?\d*\.?\d+)[ ,]?(-?\d*\.?\d+) ?(?=([a-zA-Z]?))/,
        (_, x, y, command) => `M${x} ${y}${command ? '' : 'l'}`,
      );
    case 'line':
      return `M${number('x1')} ${number('y1')}L${number('x2')} ${number('y2')}`;
    case 'circle': {
      const r = number('r');
      return `M${number('cx') - r} ${number('cy')}a${r} ${r} 0 1 0 ${2 * r} 0a${r} ${r} 0 1 0 ${-2 * r} 0z`;
    }
    case 'rect': {
      const r = number('rx') || number('ry');
      const [across, down] = [number('width') - 2 * r, number('height') - 2 * r];
      const corner = (x: number, y: number) => (r ? `a${r} ${r} 0 0 1 ${x} ${y}` : '');
      return `M${number('x') + r} ${number('y')}h${across}${corner(r, r)}v${down}${corner(-r, r)}h${-across}${corner(-r, -r)}v${-down}${corner(r, -r)}z`;
    }
    default:
      throw new Error(`An icon uses <${tag}>, which this script can't turn into a path yet`);
  }
}

const entries = Object.entries(icons).map(([name, { from, filled, codePoints = [] }]) => {
  const fill = filled && outline(filled === true ? from : filled);
  const comment = codePoints.map((point) => `U+${point.toString(16).toUpperCase()} (${point})`).join(', ');
  return `${comment && `  /** ${comment} */\n`}  ${name}: { line: '${outline(from)}'${fill ? `, fill: '${fill}'` : ''} },`;
});

writeFileSync(
  'src/shared/ui/icons/icon-shapes.ts',
  `// Made by scripts/build-icons.ts, where new icons are named.

interface IconShape {
  /** The path to draw along, on a grid of 24. */
  line: string;
  /** The path to fill. */
  fill?: string;
}

export const iconShapes = {
${entries.join('\n')}
} as const satisfies Record<string, IconShape>;

export type IconName = keyof typeof iconShapes;
`,
);
