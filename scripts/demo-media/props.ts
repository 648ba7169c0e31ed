import {
  accent,
  cream,
  disc,
  ink,
  limbs,
  line,
  mirrored,
  type Point,
  patch,
  path,
  place,
  sand,
  skin,
  white,
  yellow,
} from './pen.ts';

/** Things that stand on a table: their foot is at 0, 0 and most are some 100 high. */

export const steam = line(
  'M-16 0C-24 -12 -8 -20 -16 -34M0 -4C-8 -16 8 -26 0 -42M16 0C8 -12 24 -20 16 -34',
  3,
  '#1f1f1f38',
);

export const cup =
  path('M38 -52C64 -56 62 -14 32 -18', 'none') +
  path('M-38 -62H38V-24C38 -8 26 0 12 0H-12C-26 0 -38 -8 -38 -24Z', white) +
  path('M0 -22C-12 -30 -17 -35 -17 -41A8 8 0 0 1 0 -45 8 8 0 0 1 17 -41C17 -35 12 -30 0 -22Z', accent) +
  place([0, -74], steam);

export const pumpBottle =
  line('M0 -92V-112M-2 -112H22') +
  path('M-12 -94H12V-78H-12Z', white) +
  path(
    'M-18 -78H18A10 10 0 0 1 28 -68V-8A8 8 0 0 1 20 0H-20A8 8 0 0 1 -28 -8V-68A10 10 0 0 1 -18 -78Z',
    yellow,
  ) +
  path('M0 -58C9 -47 13 -40 13 -33A13 13 0 0 1 -13 -33C-13 -40 -9 -47 0 -58Z', white);

export const dropperBottle =
  path('M-7 -96A7 9 0 0 1 7 -96V-78H-7Z', accent) +
  path('M-11 -80H11V-66H-11Z', ink) +
  path(
    'M-14 -66H14C24 -62 26 -56 26 -48V-8A8 8 0 0 1 18 0H-18A8 8 0 0 1 -26 -8V-48C-26 -56 -24 -62 -14 -66Z',
    '#d98f4e',
  ) +
  path('M-26 -42H26V-14H-26Z', cream);

export const candle =
  path('M0 -66C9 -56 9 -46 0 -44C-9 -46 -9 -56 0 -66Z', accent) +
  line('M0 -44V-38') +
  path('M-26 -38H26V-6A6 6 0 0 1 20 0H-20A6 6 0 0 1 -26 -6Z', white) +
  line('M-26 -24H26', 3, yellow);

export const flower =
  line('M0 0V-60') +
  path('M0 -18C18 -20 28 -30 28 -42C12 -42 2 -32 0 -18Z', '#9dbb95') +
  [0, 72, 144, 216, 288]
    .map((turn) => place([0, -78], path('M0 0C-14 -8 -14 -26 0 -28C14 -26 14 -8 0 0Z', white), 1, turn))
    .join('') +
  disc([0, -78], 8, yellow);

const rolledTowel = (colour: string) =>
  path('M-48 -32H44A16 16 0 0 1 44 0H-48Z', colour) +
  disc([-48, -16], 16, colour) +
  line('M-48 -16A7 7 0 1 1 -55 -23', 2.6) +
  line('M20 -32V0M28 -32V0', 2.4);

export const towels =
  rolledTowel(white) + place([4, -32], rolledTowel(yellow)) + place([0, -64], rolledTowel(white));

export const stones =
  path('M-52 0C-60 -20 -34 -28 0 -28S60 -20 52 0Z', '#6b6a68') +
  path('M-38 -28C-44 -46 -20 -52 0 -52S44 -46 38 -28Z', '#8d8a86') +
  path('M-24 -52C-28 -66 -12 -72 0 -72S28 -66 24 -52Z', '#b5b0a8') +
  line('M-34 -14Q-26 -20 -14 -20M-22 -40Q-16 -44 -8 -44', 2.6, '#ffffff80') +
  place([0, -82], steam);

export const glassCups = [-62, 0, 62]
  .map((x, index) =>
    place(
      [x, 0],
      path('M-24 0C-34 -30 -26 -62 0 -62S34 -30 24 0Z', ['#d4ecf2', '#fff6c7', '#d4ecf2'][index]) +
        disc([0, -70], 8, white) +
        line('M-15 -20C-18 -34 -12 -46 -6 -50', 4, white),
    ),
  )
  .join('');

export const scrapingBoard =
  path(
    'M-70 -20C-74 -58 -30 -82 14 -74C56 -66 78 -38 70 -14C62 4 40 -4 18 -10C-6 -16 -14 4 -38 6C-58 8 -68 0 -70 -20Z',
    '#a9cfa8',
  ) +
  disc([46, -36], 6, white) +
  line('M-52 -30C-50 -48 -30 -58 -12 -60', 4, '#ffffffa0');

export const herbBowl =
  [-40, -14, 14, 40]
    .map((turn) =>
      place([turn / 2, -40], path('M0 0C-12 -14 -10 -32 0 -44C10 -32 12 -14 0 0Z', '#8fb08a'), 1, turn),
    )
    .join('') +
  path('M-58 -44H58C58 -14 34 0 0 0S-58 -14 -58 -44Z', sand) +
  line('M-46 -28Q0 -18 46 -28', 3, accent);

const moxaRoll =
  path('M-14 -104H14V0H-14Z', '#d9c79c') +
  line('M-14 -70H14M-14 -58H14', 3, accent) +
  path('M-14 -104C-14 -118 14 -118 14 -104Z', '#6b6a68') +
  patch('M-7 -109Q0 -116 7 -109Z', accent);

export const moxa =
  place([-2, -20], moxaRoll, 1, 8) +
  place([14, -144], steam) +
  path('M-40 -56H40L32 0H-32Z', white) +
  line('M-37 -36H37', 4, yellow);

export const tub =
  path('M-86 -78H86L72 0H-72Z', '#e9b872') +
  line('M-50 -76L-44 -2M-17 -76L-15 -2M17 -76L15 -2M50 -76L44 -2', 2, '#00000038') +
  line('M-82 -54H82M-76 -18H76', 5, ink) +
  `<ellipse cx="0" cy="-78" rx="86" ry="18" fill="#cfe8ee"/>`;

export const bag =
  path('M-36 -84C-36 -122 36 -122 36 -84', 'none', 'stroke-width="6"') +
  path(
    'M-78 -84H78A8 8 0 0 1 86 -76L80 -10A10 10 0 0 1 70 0H-70A10 10 0 0 1 -80 -10L-86 -76A8 8 0 0 1 -78 -84Z',
    yellow,
  ) +
  path('M-44 -46H44V-8H-44Z', cream) +
  path('M0 -14C-12 -22 -17 -27 -17 -33A8 8 0 0 1 0 -37 8 8 0 0 1 17 -33C17 -27 12 -22 0 -14Z', accent);

export const books =
  path('M-60 -20H56V0H-60A10 10 0 0 1 -60 -20Z', accent) +
  path('M-52 -40H62V-20H-52A10 10 0 0 1 -52 -40Z', white) +
  path('M-62 -60H50V-40H-62A10 10 0 0 1 -62 -60Z', yellow) +
  line('M-40 -10H56M-34 -30H62M-42 -50H50', 2, '#00000030') +
  place(
    [0, -72],
    disc([-18, 0], 12, '#ffffff80') +
      disc([18, 0], 12, '#ffffff80') +
      line('M-6 -2Q0 -6 6 -2M-30 -2L-44 6M30 -2L44 6'),
  );

export const pottedPlant =
  [-60, -30, 0, 30, 60]
    .map((turn) =>
      place(
        [0, -50],
        path('M0 0C-16 -16 -16 -40 0 -58C16 -40 16 -16 0 0Z', turn % 60 ? '#9dbb95' : '#86a883'),
        1,
        turn,
      ),
    )
    .join('') +
  path('M-34 -52H34L26 0H-26Z', white) +
  line('M-31 -34H31', 4, yellow);

export const noodles =
  line('M30 -132L8 -58M44 -126L20 -58', 5) +
  `<ellipse cx="0" cy="-56" rx="66" ry="16" fill="#ffd98a"/>` +
  line('M-44 -56Q-30 -66 -16 -56T12 -56M-30 -50Q-16 -58 0 -50', 3, '#d98f4e') +
  disc([34, -58], 12, white) +
  disc([34, -58], 5, yellow, false) +
  path('M-66 -56C-66 -20 -40 0 0 0S66 -20 66 -56C50 -36 -50 -36 -66 -56Z', accent) +
  place([-24, -84], steam);

const bun =
  path('M-26 0C-34 -24 -14 -40 0 -44C14 -40 34 -24 26 0Z', white) +
  line('M0 -42Q-4 -34 0 -28M-8 -38Q-12 -32 -10 -26M8 -38Q12 -32 10 -26', 2.4) +
  line('M-9 -14v.1M9 -14v.1', 5) +
  line('M-4 -9Q0 -6 4 -9', 2.4);

export const steamedBuns =
  place([-32, -36], bun) +
  place([32, -36], bun) +
  place([0, -30], bun) +
  path('M-74 -36H74V-8A8 8 0 0 1 66 0H-66A8 8 0 0 1 -74 -8Z', '#e9b872') +
  line('M-74 -22H74', 2.6) +
  place([0, -84], steam);

export const scooter =
  line('M70 -98L52 -24M52 -100H78', 6) +
  path('M-78 -64H-8C2 -64 2 -34 14 -30H48L58 -70 72 -66 66 -14H-66C-84 -14 -88 -40 -78 -64Z', yellow) +
  path('M-80 -76H-14A6 6 0 0 1 -14 -64H-80A6 6 0 0 1 -80 -76Z', ink) +
  path('M-92 -116H-40V-76H-92Z', white) +
  path(
    'M-66 -86C-75 -92 -79 -96 -79 -101A6 6 0 0 1 -66 -104 6 6 0 0 1 -53 -101C-53 -96 -57 -92 -66 -86Z',
    accent,
  ) +
  [-50, 62].map((x) => disc([x, -18], 20, ink) + disc([x, -18], 8, white)).join('');

export const shoes = [
  [-22, -8],
  [22, 0],
]
  .map(([x, y]) =>
    place(
      [x as number, y as number],
      path('M-58 -50C-48 -44 -36 -46 -30 -56L10 -32C24 -26 52 -28 56 -12V0H-58Z', yellow) +
        path('M-58 -12H57A10 10 0 0 1 50 0H-56Z', white) +
        line('M-16 -46L-24 -36M-4 -40L-12 -30M8 -33L0 -24', 3, white),
    ),
  )
  .join('');

export const gift =
  path('M-48 -66H48V-6A6 6 0 0 1 42 0H-42A6 6 0 0 1 -48 -6Z', yellow) +
  path('M-12 -66H12V0H-12Z', accent) +
  path('M-58 -88H58V-64H-58Z', white) +
  path('M0 -88C-8 -114 -32 -122 -42 -112S-42 -90 0 -88ZM0 -88C8 -114 32 -122 42 -112S42 -90 0 -88Z', white);

export const bouquet =
  place([-26, -50], flower, 0.9, -22) +
  place([26, -50], flower, 0.9, 22) +
  place([0, -52], flower) +
  path('M-46 -74L46 -74 12 0H-12Z', '#f7dfd3') +
  path('M0 -26C-16 -38 -28 -34 -26 -24S-10 -18 0 -26C10 -18 24 -14 26 -24S16 -38 0 -26Z', accent);

export const certificate =
  path('M-76 -108H76V0H-76Z', '#e9b872') +
  path('M-64 -96H64V-12H-64Z', white) +
  line('M-34 -78H34M-46 -62H46M-46 -48H20') +
  path('M36 -30L28 -6 38 -12 48 -6 42 -30', accent) +
  disc([39, -34], 13, yellow);

export const umbrella =
  line('M0 -96V-10A10 10 0 0 0 20 -10', 5) +
  path(
    'M-80 -70C-76 -118 -40 -140 0 -140S76 -118 80 -70C70 -82 54 -82 44 -70 32 -84 12 -84 0 -70 -12 -84 -32 -84 -44 -70 -54 -82 -70 -82 -80 -70Z',
    yellow,
  ) +
  line('M0 -140V-148M0 -140C-18 -126 -40 -104 -44 -70M0 -140C18 -126 40 -104 44 -70');

export const cat =
  path('M-46 0C-50 -38 -26 -56 10 -56S62 -34 58 0Z', white) +
  line('M16 -54V-40M32 -50V-38', 6, accent) +
  limbs(white, ['M50 -10C38 -4 20 -7 4 -7', 16]) +
  path(
    'M-64 -20C-64 -28 -63 -36 -62 -46L-46 -38C-40 -40 -32 -40 -26 -38L-10 -46C-9 -36 -8 -28 -8 -20C-8 -4 -20 2 -36 2S-64 -4 -64 -20Z',
    white,
  ) +
  line('M-54 -20Q-49 -15 -44 -20M-28 -20Q-23 -15 -18 -20M-40 -11Q-36 -8 -32 -11', 2.6);

export const dog =
  path('M-40 0C-48 -40 -30 -64 0 -64S48 -40 40 0Z', '#e9b872') +
  path('M-18 0C-22 -26 -14 -40 0 -40S22 -26 18 0Z', cream) +
  line('M-14 0V-14M14 0V-14', 2.6) +
  limbs('#e9b872', ['M38 -10C56 -14 62 -28 56 -42', 12]) +
  path('M-36 -84C-36 -112 -18 -122 0 -122S36 -112 36 -84C36 -64 18 -56 0 -56S-36 -64 -36 -84Z', '#e9b872') +
  path('M-32 -110C-52 -116 -60 -92 -50 -74C-40 -70 -34 -82 -34 -94Z', '#b9824b') +
  path('M32 -110C52 -116 60 -92 50 -74C40 -70 34 -82 34 -94Z', '#b9824b') +
  disc([-13, -92], 3.4, ink, false) +
  disc([13, -92], 3.4, ink, false) +
  path('M-7 -82H7C7 -75 -7 -75 -7 -82Z', ink) +
  line('M0 -76Q-2 -68 -9 -70M0 -76Q2 -68 9 -70', 2.4) +
  path('M-26 -62Q0 -48 26 -62L24 -54Q0 -40 -24 -54Z', accent);

export const basketball =
  disc([0, -44], 44, '#f2935a') + line('M-44 -44H44M0 -88V0M-30 -76Q-8 -44 -30 -12M30 -76Q8 -44 30 -12', 2.6);

/** A hanging scroll with bamboo in ink. */
export const scroll =
  path('M-50 -136H50V-8H-50Z', '#e9d9b8') +
  path('M-38 -120H38V-24H-38Z', white) +
  line('M-12 -26L-6 -58M-5 -62L0 -90M1 -94L4 -116', 6, '#5d6a5c') +
  line(
    'M-6 -60Q14 -70 24 -62M-4 -62Q-22 -78 -30 -72M0 -92Q16 -106 28 -100M0 -92Q-18 -104 -24 -98',
    5,
    '#86a883',
  ) +
  path('M22 -40H32V-30H22Z', accent, 'stroke="none"') +
  line('M-58 -136H58M-58 -8H58', 8) +
  line('M-30 -138L0 -158 30 -138', 2.4);

export const cake =
  line('M0 -92V-74', 5, accent) +
  path('M0 -112C7 -104 7 -96 0 -94C-7 -96 -7 -104 0 -112Z', yellow) +
  path('M-54 -74H54V-14H-54Z', cream) +
  path(
    'M-54 -74H54V-54C44 -40 34 -40 27 -54C18 -40 8 -40 0 -54C-8 -40 -18 -40 -27 -54C-34 -40 -44 -40 -54 -54Z',
    white,
  ) +
  [-36, 0, 36].map((x) => disc([x, -78], 8, accent)).join('') +
  path('M-72 -14H72L60 0H-60Z', yellow);

export const goggles =
  line('M-56 -30C-90 -40 -90 -6 -60 -8M56 -30C90 -40 90 -6 60 -8', 6) +
  [-32, 32]
    .map((x) =>
      place(
        [x, -24],
        path('M-28 0C-28 -24 28 -24 28 0S-28 24 -28 0Z', yellow) +
          path('M-18 0C-18 -14 18 -14 18 0S-18 14 -18 0Z', '#a9d0dc') +
          line('M-10 -3Q-6 -8 0 -8', 3, white),
      ),
    )
    .join('') +
  line('M-6 -26H6', 6);

/** It folds into a case that fits on a scooter. */
export const massageTable =
  line('M-84 -44L-66 0M-50 -44L-66 0M84 -44L66 0M50 -44L66 0', 6) +
  path('M-104 -62H96A9 9 0 0 1 96 -44H-104A9 9 0 0 1 -104 -62Z', '#a9c3d1') +
  path('M-112 -66a14 12 0 1 1 4 8', 'none', 'stroke-width="7"') +
  path('M-20 -78H52A8 8 0 0 1 52 -62H-20A8 8 0 0 1 -20 -78Z', yellow) +
  path('M-76 -80H-40A9 9 0 0 1 -40 -62H-76A9 9 0 0 1 -76 -80Z', white);

/** A hand that lies on somebody, its knuckles at 0, 0; the arm comes from outside the picture. */
function restingHand([x, y]: Point): string {
  const [acrossX, acrossY] = [(-y / Math.hypot(x, y)) * 21, (x / Math.hypot(x, y)) * 21];
  const corner = (share: number, side: number) =>
    `${x * share + acrossX * side} ${y * share + acrossY * side}`;
  return (
    limbs(
      skin,
      [`M${x} ${y}L-2 -4`, 28],
      ['M-13 0L14 2', 20],
      ['M-15 3L-20 22', 15],
      ['M-4 3L-6 29', 15],
      ['M8 3V29', 15],
      ['M19 4L23 21', 15],
    ) + path(`M${corner(1, 1)}L${corner(0.55, 1)} ${corner(0.55, -1)} ${corner(1, -1)}Z`, yellow)
  );
}

/** Both hands of somebody outside the picture, as far from 0, 0 as said. */
export function bothHands(apart: number, armFrom: Point): string {
  const hand = restingHand(armFrom);
  return place([-apart, 0], hand) + place([apart, 0], mirrored(hand));
}
