/**
 * Draws the icons of the bottom navigation, still and moving: `npx tsx scripts/build-navigation-icons.ts`.
 * Both come from the same shapes on a grid of 24. Ink is always a stroke and the accent always a fill; the moving ones
 * carry the class names `ink` and `accent`, by which the bar gives them the colours of its theme.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { absolutize, normalize, parsePath } from 'path-data-parser';

type Point = readonly [x: number, y: number];

/** Frames with the value reached at each. The last one leaves the shape as the still icon shows it. */
type Steps<Value> = readonly (readonly [frame: number, value: Value])[];

interface Motion {
  /** The point that turning and growing leave in place. */
  around?: Point;
  /** In degrees. */
  turn?: Steps<number>;
  /** Width and height in percent. */
  size?: Steps<Point>;
  move?: Steps<Point>;
  /** Percent of the line that is drawn. */
  draw?: Steps<number>;
}

interface Shape extends Motion {
  layer: 'ink' | 'accent';
  path: string;
}

const grid = 24;
const drawnAt = 28;
const strokeWidth = 1.8;
const framesPerSecond = 60;
const lastFrame = 48;
const colours = { ink: '#1F1F1F', accent: '#FFE60F' };

/** The colour lies a little beside its outline, as in a print from two plates. */
const besideOutline = 1.2;

const bounce: Steps<Point> = [
  [0, [100, 100]],
  [8, [107, 88]],
  [20, [95, 107]],
  [32, [102, 98]],
  [42, [100, 100]],
];

const heartbeat: Steps<Point> = [
  [0, [100, 100]],
  [9, [122, 122]],
  [18, [96, 96]],
  [27, [112, 112]],
  [42, [100, 100]],
];

const icons: Record<string, Shape[]> = {
  home: [
    ...outlined('M3.8 11 10.6 4.6a2 2 0 0 1 2.8 0L20.2 11v7.2a2 2 0 0 1-2 2H5.8a2 2 0 0 1-2-2Z', {
      around: [12, 20.2],
      size: bounce,
    }),
    line('M9 14.6c1.7 1.7 4.3 1.7 6 0', { draw: drawnFrom(10) }),
  ],
  merchant: [
    ...outlined(
      'M12 12C9.3 10.3 7.3 8.6 7.3 6.3A2.5 2.5 0 0 1 12 5.1a2.5 2.5 0 0 1 4.7 1.2C16.7 8.6 14.7 10.3 12 12Z',
      {
        around: [12, 8],
        size: heartbeat,
      },
    ),
    line(
      'M3 14.8h3.2c1 0 1.8.3 2.5.9l.7.6h3.4a1.5 1.5 0 0 1 0 3H10M14.2 17.4l4.6-2.6a1.5 1.5 0 0 1 1.6 2.6l-5 3.2a4 4 0 0 1-2.2.6H3',
      {
        move: [
          [0, [0, 0]],
          [12, [0, 1]],
          [26, [0, -0.6]],
          [42, [0, 0]],
        ],
      },
    ),
  ],
  discover: [
    ...outlined('M3.4 12a8.6 8.6 0 1 0 17.2 0a8.6 8.6 0 1 0-17.2 0Z'),
    line('M15.7 8.3l-2 5.4-5.4 2 2-5.4Z', {
      around: [12, 12],
      turn: [
        [0, -150],
        [26, 18],
        [38, -7],
        [48, 0],
      ],
    }),
  ],
  messages: [
    ...outlined(
      'M12 4c4.8 0 8.6 3.3 8.6 7.5S16.8 19 12 19c-1 0-2-.1-2.9-.4L4.7 20.4l.9-3.8c-1.4-1.3-2.2-3.1-2.2-5.1C3.4 7.3 7.2 4 12 4Z',
      {
        around: [5, 20],
        turn: [
          [0, 0],
          [10, -7],
          [22, 5],
          [34, -2],
          [44, 0],
        ],
      },
    ),
    ...[8.4, 12, 15.6].map((x, index) => line(`M${x} 11.5h.01`, { move: hopFrom(4 + index * 5) })),
  ],
  profile: [
    ...outlined('M4.2 20.2c.5-4.1 3.7-6.4 7.8-6.4s7.3 2.3 7.8 6.4Z', {
      around: [12, 20.2],
      size: bounce,
    }),
    ...outlined('M8 7.6a4 4 0 1 0 8 0a4 4 0 1 0-8 0Z', { move: hopFrom(6) }),
  ],
  workbench: [
    ...outlined(tile(3.6, 3.6), { around: [7, 7], size: popFrom(0) }),
    line(tile(13.6, 3.6), { around: [17, 7], size: popFrom(5) }),
    line(tile(3.6, 13.6), { around: [7, 17], size: popFrom(10) }),
    ...outlined('M13.6 17a3.4 3.4 0 1 0 6.8 0a3.4 3.4 0 1 0-6.8 0Z', {
      around: [17, 17],
      size: popFrom(15),
    }),
  ],
  orders: [
    ...outlined(
      'M5 6a2.2 2.2 0 0 1 2.2-2.2h9.6A2.2 2.2 0 0 1 19 6v14.2l-2.3-1.5-2.35 1.5L12 18.7l-2.35 1.5-2.35-1.5L5 20.2Z',
      {
        move: [
          [0, [0, 2]],
          [16, [0, -1]],
          [30, [0, 0]],
        ],
      },
    ),
    line('M9 8.8h6', { draw: drawnFrom(12) }),
    line('M9 13h3.4', { draw: drawnFrom(20) }),
  ],
};

/** An outline with its colour under it; both move as one. */
function outlined(path: string, motion: Motion = {}): Shape[] {
  return [
    { layer: 'accent', path, ...motion },
    { layer: 'ink', path, ...motion },
  ];
}

function line(path: string, motion: Motion): Shape {
  return { layer: 'ink', path, ...motion };
}

function tile(x: number, y: number): string {
  return `M${x + 1.8} ${y}h3.2a1.8 1.8 0 0 1 1.8 1.8v3.2a1.8 1.8 0 0 1-1.8 1.8h-3.2a1.8 1.8 0 0 1-1.8-1.8v-3.2a1.8 1.8 0 0 1 1.8-1.8Z`;
}

function drawnFrom(frame: number): Steps<number> {
  return [
    [frame, 0],
    [frame + 24, 100],
  ];
}

function hopFrom(frame: number): Steps<Point> {
  return [
    [frame, [0, 0]],
    [frame + 10, [0, -1.8]],
    [frame + 22, [0, 0]],
  ];
}

function popFrom(frame: number): Steps<Point> {
  return [
    [frame, [55, 55]],
    [frame + 16, [112, 112]],
    [frame + 28, [100, 100]],
  ];
}

function stillIcon(shapes: Shape[], selected: boolean): string {
  const ink = shapes.filter(({ layer }) => layer === 'ink').map(({ path }) => path);
  const accent = shapes.filter(({ layer }) => layer === 'accent').map(({ path }) => path);
  const plate = `<path fill="${colours.accent}" transform="translate(${besideOutline} ${besideOutline})" d="${accent.join('')}"/>`;
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${grid} ${grid}">${selected ? plate : ''}<path fill="none" stroke="${colours.ink}" stroke-width="${strokeWidth}" stroke-linecap="round" stroke-linejoin="round" d="${ink.join('')}"/></svg>\n`;
}

/** The same shapes in the Lottie format, which names everything by a letter or two. */
function movingIcon(name: string, shapes: Shape[]): string {
  const upmostFirst = [
    ...shapes.filter(({ layer }) => layer === 'ink'),
    ...shapes.filter(({ layer }) => layer === 'accent'),
  ];
  return JSON.stringify({
    v: '5.7.0',
    nm: name,
    fr: framesPerSecond,
    ip: 0,
    op: lastFrame + 1,
    w: drawnAt,
    h: drawnAt,
    ddd: 0,
    assets: [],
    layers: upmostFirst.map(lottieLayer),
  });
}

function lottieLayer(shape: Shape, index: number) {
  const { layer, path, around = [0, 0], turn, size, move, draw } = shape;
  const shift = layer === 'accent' ? besideOutline : 0;
  const place = ([x, y]: Point) => [scaled(x + around[0] + shift), scaled(y + around[1] + shift)];
  const channels = [1, 3, 5].map((at) => Number.parseInt(colours[layer].slice(at, at + 2), 16) / 255);
  const colour = still([...channels.map(round), 1]);
  const paint =
    layer === 'accent'
      ? { ty: 'fl', c: colour, o: still(100), r: 1 }
      : { ty: 'st', c: colour, o: still(100), w: still(scaled(strokeWidth)), lc: 2, lj: 2 };
  const drawnPart = draw
    ? [{ ty: 'tm', s: still(0), e: steps(draw, (percent) => [percent]), o: still(0), m: 1 }]
    : [];
  return {
    ddd: 0,
    ind: index + 1,
    ty: 4,
    nm: layer,
    cl: layer,
    sr: 1,
    ks: {
      o: still(100),
      r: turn ? steps(turn, (degrees) => [degrees]) : still(0),
      p: move ? steps(move, place) : still(place([0, 0])),
      a: still(around.map(scaled)),
      s: size ? steps(size, (percent) => [...percent]) : still([100, 100]),
    },
    ao: 0,
    shapes: [
      {
        ty: 'gr',
        nm: layer,
        it: [
          ...lottiePaths(path),
          ...drawnPart,
          paint,
          { ty: 'tr', p: still([0, 0]), a: still([0, 0]), s: still([100, 100]), r: still(0), o: still(100) },
        ],
      },
    ],
    ip: 0,
    op: lastFrame + 1,
    st: 0,
    bm: 0,
  };
}

/** Every stroke of the pen with its corners (`v`) and, beside each, the handles of the curves into and out of it. */
function lottiePaths(path: string) {
  const outlines: { v: number[][]; i: number[][]; o: number[][]; c: boolean }[] = [];
  for (const { key, data } of normalize(absolutize(parsePath(path)))) {
    const [x = 0, y = 0] = data.slice(-2).map(scaled);
    const outline = outlines.at(-1);
    if (key === 'M' || !outline) {
      outlines.push({ v: [[x, y]], i: [[0, 0]], o: [[0, 0]], c: false });
    } else if (key === 'Z') {
      outline.c = true;
    } else {
      const [lastX = 0, lastY = 0] = outline.v.at(-1) ?? [];
      const [outX = lastX, outY = lastY, inX = x, inY = y] = key === 'C' ? data.slice(0, 4).map(scaled) : [];
      outline.o[outline.o.length - 1] = [round(outX - lastX), round(outY - lastY)];
      outline.v.push([x, y]);
      outline.i.push([round(inX - x), round(inY - y)]);
      outline.o.push([0, 0]);
    }
  }
  return outlines.map((outline) => ({ ty: 'sh', ks: still(outline) }));
}

function still<Value>(value: Value) {
  return { a: 0, k: value };
}

function steps<Value>(values: Steps<Value>, asList: (value: Value) => number[]) {
  const softly = { i: { x: [0.4], y: [1] }, o: { x: [0.4], y: [0] } };
  return { a: 1, k: values.map(([frame, value]) => ({ t: frame, s: asList(value), ...softly })) };
}

function scaled(length: number): number {
  return round((length * drawnAt) / grid);
}

function round(value: number): number {
  return Math.round(value * 100) / 100;
}

const assets = new URL('../src/assets/', import.meta.url);
const write = (file: string, text: string) => writeFileSync(new URL(file, assets), text);

mkdirSync(new URL('navigation/', assets), { recursive: true });
mkdirSync(new URL('lottie/navigation/', assets), { recursive: true });
for (const [name, shapes] of Object.entries(icons)) {
  write(`navigation/${name}-default.svg`, stillIcon(shapes, false));
  write(`navigation/${name}-selected.svg`, stillIcon(shapes, true));
  write(`lottie/navigation/${name}.json`, movingIcon(name, shapes));
}
