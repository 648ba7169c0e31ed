import { colleague, friend, guest, technician } from './cast.ts';
import { mensCuts } from './hair.ts';
import { cream, disc, ink, patch, path, picture, place, sparkle, white, yellow } from './pen.ts';
import { bust, headOf } from './person.ts';
import * as props from './props.ts';

const [width, height] = [480, 270];

const words = (text: string, y: number, size: number, weight: number, colour: string) =>
  `<text x="32" y="${y}" font-family="Noto Sans CJK SC, Noto Sans SC, sans-serif" font-size="${size}" font-weight="${weight}" fill="${colour}" stroke="none">${text}</text>`;

/** The app only speaks a banner's title, so the picture has to show it. */
function banner(title: string, subtitle: string, ground: string, colour: string, scene: string): string {
  return picture(
    width,
    height,
    patch(`M0 0H${width}V${height}H0Z`, ground) +
      scene +
      words(title, 122, 32, 900, colour) +
      words(subtitle, 158, 16, 500, colour),
  );
}

const glow = (colour: string) => disc([356, 142], 118, colour, false);

const bed =
  path('M226 150H486V290H226Z', '#e9b872') +
  path('M262 160H456A24 24 0 0 1 456 236H262A24 24 0 0 1 262 160Z', white) +
  place([360, 176], headOf({ ...guest, hair: mensCuts.tousled })) +
  path('M200 290C206 234 280 236 350 230S450 226 490 236V290Z', yellow);

const moon = patch('M412 34A30 30 0 1 0 430 88A36 36 0 0 1 412 34Z', yellow);

/** What the home page shows first. */
export const banners = [
  [
    'banners/at-home',
    banner(
      '安心到家',
      '平台认证技师 · 价格透明',
      yellow,
      ink,
      glow(cream) + place([432, 258], props.pottedPlant, 1.1) + place([326, 130], bust(technician), 1.15),
    ),
  ],
  [
    'banners/shoulders',
    banner(
      '肩颈舒缓',
      '久坐一天，好好松一松',
      '#cfe3df',
      ink,
      glow(white) +
        place([356, 124], bust(guest), 1.05) +
        place([356, 232], props.bothHands(70, [-50, -260])),
    ),
  ],
  [
    'banners/invitation',
    banner(
      '邀请好友',
      '一起放松，一起有礼',
      '#f7dfd3',
      ink,
      glow(white) +
        place([306, 130], bust({ ...friend, clothes: 'hoodie', clothesColour: yellow }), 0.95) +
        place([412, 122], bust({ ...colleague, clothes: 'tee', clothesColour: '#a9c3d1' }), 0.95) +
        place([358, 262], props.gift, 0.8),
    ),
  ],
  [
    'banners/good-night',
    banner(
      '睡个好觉',
      '睡前一小时，头部舒缓',
      '#3c5068',
      white,
      moon +
        sparkle([300, 60], 1.2, white) +
        sparkle([452, 110], 0.8, white) +
        sparkle([250, 96], 0.7, white) +
        bed,
    ),
  ],
] as const;
