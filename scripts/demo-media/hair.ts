import { disc, line, path } from './pen.ts';

/** Hair lies in three layers: behind the person, over the shoulders, and over the face. */
export interface Hair {
  behind?: string;
  overShoulders?: string;
  overFace: string;
}

type Cut = (faceHalf: number, colour: string) => Hair;

/** The outer line of the hair, from the left temple over the head to the right one. */
function over(half: number, volume: number, down: number): string {
  const side = half + volume;
  const top = -62 - volume;
  return `C${-side - 4} ${down - 30} ${-side - 2} ${top} 0 ${top}S${side + 4} ${down - 30} ${half + 2} ${down}`;
}

function parted(half: number, at: number, colour: string, volume = 10): string {
  const left = `C${at - 8} -42 ${-half + 18} -30 ${-half + 3} -22 ${-half} -12 ${-half - 1} -2 ${-half - 2} 10`;
  const right = `C${half - 1} -2 ${half} -12 ${half - 3} -22 ${half - 14} -30 ${at + 8} -42 ${at} -50Z`;
  return path(`M${at} -50${left}${over(half, volume, 10)}${right}`, colour);
}

function fringe(half: number, colour: string, depth = -12): string {
  const edge = `C${half - 3} ${depth - 6} ${half - 4} ${depth - 4} ${half - 5} ${depth - 6}Q0 ${depth - 16} ${-half + 5} ${depth - 6}`;
  return path(
    `M${-half - 2} 10${over(half, 10, 10)}${edge}C${-half + 3} ${depth - 2} ${-half} 0 ${-half - 2} 10Z`,
    colour,
  );
}

function combedBack(half: number, colour: string, hairline = -44): string {
  return path(
    `M${-half - 1} -2${over(half, 7, -2)}C${half - 4} ${hairline + 16} 24 ${hairline} 0 ${hairline}S${-half + 4} ${hairline + 16} ${-half - 1} -2Z`,
    colour,
  );
}

function curtain(half: number, colour: string, down: number, flare: number): string {
  const side = half + 12;
  return path(
    `M${-side} -14C${-side - 2} -86 ${side + 2} -86 ${side} -14C${side + 2} 10 ${side + flare} ${down - 40} ${side + flare} ${down}Q0 ${down + 12} ${-side - flare} ${down}C${-side - flare} ${down - 40} ${-side - 2} 10 ${-side} -14Z`,
    colour,
  );
}

/** A strand that falls over the right shoulder. */
function strand(half: number, colour: string, down: number): string {
  const x = half + 4;
  return path(
    `M${x - 6} 20C${x + 10} 40 ${x + 12} ${down - 30} ${x + 2} ${down}C${x - 14} ${down - 14} ${x - 16} 60 ${x - 16} 44Z`,
    colour,
  );
}

function bun(at: number, size: number, colour: string, x = 0): string {
  return disc([x, at], size, colour);
}

const curls = (points: readonly (readonly [number, number, number])[], colour: string) =>
  points.map(([x, y, size]) => disc([x, y], size, colour)).join('') +
  points.map(([x, y, size]) => disc([x, y], size - 1.6, colour, false)).join('');

export const womensCuts = {
  bob: (half, colour) => ({ behind: curtain(half, colour, 58, 2), overFace: parted(half, 12, colour) }),
  bobWithFringe: (half, colour) => ({ behind: curtain(half, colour, 50, 0), overFace: fringe(half, colour) }),
  topKnot: (half, colour) => ({ behind: bun(-82, 17, colour), overFace: combedBack(half, colour) }),
  partedKnot: (half, colour) => ({ behind: bun(-80, 15, colour), overFace: parted(half, 0, colour, 7) }),
  lowKnot: (half, colour) => ({
    behind: bun(40, 18, colour, half + 2),
    overFace: parted(half, -10, colour, 7),
  }),
  long: (half, colour) => ({ behind: curtain(half, colour, 128, 8), overFace: parted(half, 0, colour) }),
  longWithFringe: (half, colour) => ({
    behind: curtain(half, colour, 120, 4),
    overFace: fringe(half, colour, -9),
  }),
  strands: (half, colour) => ({
    behind: curtain(half, colour, 100, 2),
    overShoulders: `${strand(half, colour, 128)}<g transform="scale(-1 1)">${strand(half, colour, 128)}</g>`,
    overFace: parted(half, 14, colour),
  }),
  ponytail: (half, colour) => ({
    behind: path(
      `M30 -70C${half + 40} -88 ${half + 44} -20 ${half + 34} 40Q${half + 27} 50 ${half + 21} 40C${half + 20} 10 ${half + 14} -10 ${half - 4} -30Z`,
      colour,
    ),
    overFace: combedBack(half, colour, -40),
  }),
  braid: (half, colour) => ({
    overShoulders: [0, 1, 2, 3]
      .map((index) => disc([half + 4 - index * 2, 52 + index * 19], 12 - index, colour))
      .join(''),
    behind: curtain(half, colour, 36, -4),
    overFace: parted(half, -14, colour),
  }),
  waves: (half, colour) => ({
    behind: curls(
      [-1, 1].flatMap((side) =>
        (
          [
            [8, -30, 20],
            [14, 0, 20],
            [16, 30, 21],
            [14, 60, 21],
            [8, 86, 18],
          ] as const
        ).map(([x, y, size]) => [side * (half + x - 8), y, size] as const),
      ),
      colour,
    ),
    overFace: parted(half, 8, colour),
  }),
  pixie: (half, colour) => ({
    overFace: fringe(half - 1, colour, -16) + line(`M8 -62C0 -48 -10 -40 -20 -36`, 2, '#ffffff55'),
  }),
} satisfies Record<string, Cut>;

export const mensCuts = {
  sidePart: (half, colour) => ({
    overFace: path(
      `M${-half - 1} 0C${-half - 10} -40 ${-half - 2} -72 -10 -74C30 -80 ${half + 12} -56 ${half + 1} 0C${half} -14 ${half - 3} -24 ${half - 8} -32 16 -28 -8 -34 -20 -46C-24 -36 ${-half + 8} -30 ${-half + 4} -22Z`,
      colour,
    ),
  }),
  quiff: (half, colour) => ({
    overFace: path(
      `M${-half - 1} -2C${-half - 8} -34 ${-half - 8} -56 ${-half + 6} -66 -20 -92 34 -90 ${half - 2} -74 ${half + 10} -60 ${half + 8} -24 ${half + 1} -2 ${half} -16 ${half - 3} -30 ${half - 8} -40 20 -50 -20 -50 ${-half + 8} -40 ${-half + 3} -30 ${-half} -16 ${-half - 1} -2Z`,
      colour,
    ),
  }),
  crop: (half, colour) => ({ overFace: fringe(half - 1, colour, -20) }),
  shaved: (half, colour) => ({
    overFace: combedBack(half - 4, colour, -48) + combedBack(half - 4, '#ffffff38', -48),
  }),
  curtains: (half, colour) => ({ overFace: parted(half - 1, 4, colour, 9) }),
  curls: (half, colour) => ({
    overFace: curls(
      [
        [-half + 2, -28, 13],
        [half - 2, -28, 13],
        [-half + 8, -48, 15],
        [half - 8, -48, 15],
        [-18, -62, 16],
        [18, -62, 16],
        [0, -54, 15],
      ],
      colour,
    ),
  }),
  tousled: (half, colour) => ({
    overFace: path(
      `M${-half - 1} 0C${-half - 10} -40 ${-half} -74 0 -74S${half + 10} -40 ${half + 1} 0C${half} -12 ${half - 2} -22 ${half - 5} -28L${half - 16} -18 ${half - 24} -32 4 -18 -8 -32 -22 -20 -28 -34 ${-half + 5} -22C${-half + 1} -14 ${-half} -8 ${-half - 1} 0Z`,
      colour,
    ),
  }),
  receding: (half, colour) => ({
    overFace: [1, -1]
      .map((side) =>
        path(
          `M${side * (half + 1)} 6C${side * (half + 11)} -10 ${side * (half + 7)} -34 ${side * (half - 8)} -40 ${side * (half - 13)} -26 ${side * (half - 4)} -18 ${side * (half + 1)} 6Z`,
          colour,
        ),
      )
      .join(''),
  }),
} satisfies Record<string, Cut>;
