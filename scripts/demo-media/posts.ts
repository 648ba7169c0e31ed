import { earlierPosts } from '#demo/world/posts.ts';
import { colleague, friend, technician } from './cast.ts';
import {
  accent,
  cream,
  disc,
  limbs,
  line,
  mirrored,
  patch,
  path,
  picture,
  place,
  sand,
  skin,
  softShadow,
  sparkle,
  white,
  yellow,
} from './pen.ts';
import { bust, type Person } from './person.ts';
import { faces } from './portraits.ts';
import * as props from './props.ts';

/** Photographs come upright, lying and square. */
const shapes = { upright: [300, 400], lying: [400, 300], square: [300, 300] } as const;

type Draw = (width: number, height: number) => string;

const ground =
  (colour: string): Draw =>
  (width, height) =>
    patch(`M0 0H${width}V${height}H0Z`, colour);

/** Something on a table, by a window, a lamp or nothing but light. */
function onTable(colour: string, light: string, thing: string, size = 1.3): Draw {
  return (width, height) => {
    const table = height * 0.76;
    return [
      ground(colour)(width, height),
      disc([width / 2, height * 0.44], Math.min(width, height) * 0.38, light, false),
      patch(`M0 ${table}H${width}V${height}H0Z`, white, 0.6),
      softShadow([width / 2, table + 16], 100 * size),
      place([width / 2, table + 14], thing, size),
    ].join('');
  };
}

const houses = (colour: string, floor: number) =>
  patch(
    `M0 ${floor}V${floor - 90}H46V${floor - 130}H96V${floor - 70}H130V${floor - 160}H184V${floor - 100}H226V${floor - 140}H280V${floor - 80}H330V${floor - 120}H400V${floor}Z`,
    colour,
  );

const street: Draw = (width, height) =>
  ground('#cfe3df')(width, height) +
  disc([width * 0.78, 64], 28, yellow, false) +
  houses('#a9cbc2', height * 0.74) +
  patch(`M0 ${height * 0.74}H${width}V${height}H0Z`, '#8d9aa3') +
  path(
    `M10 ${height * 0.88}H${width}`,
    'none',
    `stroke="${white}" stroke-width="5" stroke-dasharray="34 26"`,
  ) +
  place([width / 2, height * 0.82], props.scooter, 1.25);

const sunrise: Draw = (width, height) =>
  ground('#f7dfd3')(width, height) +
  disc([width / 2, height * 0.44], 96, yellow, false) +
  disc([width / 2, height * 0.44], 66, '#fff3a0', false) +
  houses('#e6a58a', height * 0.76) +
  patch(`M0 ${height * 0.76}H${width}V${height}H0Z`, '#c9806a') +
  line(`M${width * 0.2} 70q10 -10 20 0q10 -10 20 0M${width * 0.66} 100q8 -8 16 0q8 -8 16 0`, 3);

const night: Draw = (width, height) =>
  ground('#3c5068')(width, height) +
  patch(`M${width * 0.7} 44A34 34 0 1 0 ${width * 0.7 + 22} 104A40 40 0 0 1 ${width * 0.7} 44Z`, yellow) +
  [
    [60, 60],
    [130, 110],
    [40, 150],
    [width - 40, 150],
  ]
    .map(([x, y]) => sparkle([x as number, y as number], 0.9, white))
    .join('') +
  houses('#2c3c50', height * 0.82) +
  [
    [20, 60],
    [60, 100],
    [146, 130],
    [146, 100],
    [166, 70],
    [240, 110],
    [256, 60],
  ]
    .map(([x, up]) => patch(`M${x} ${height * 0.82 - (up as number)}h12v14h-12Z`, yellow))
    .join('') +
  patch(`M0 ${height * 0.82}H${width}V${height}H0Z`, '#22303f');

const rain: Draw = (width, height) =>
  ground('#b9cfdb')(width, height) +
  Array.from({ length: 26 }, (_, drop) =>
    line(`M${(drop * 67) % width} ${(drop * 41) % (height * 0.8)}l-6 20`, 3, '#ffffffb0'),
  ).join('') +
  patch(`M0 ${height * 0.84}H${width}V${height}H0Z`, '#8fabbb') +
  place([width / 2, height * 0.74], props.umbrella, 1.5);

function people(
  colour: string,
  light: string,
  ...group: readonly (readonly [Person, number, number, number])[]
): Draw {
  return (width, height) =>
    ground(colour)(width, height) +
    disc([width / 2, height * 0.46], Math.min(width, height) * 0.42, light, false) +
    group
      .map(([person, across, down, size]) => place([width * across, height * down], bust(person), size))
      .join('');
}

/** A hand with two fingers up, its palm at 0, 0; the arm comes from below. */
const victory =
  limbs(
    skin,
    ['M2 90V4', 27],
    ['M-4 -10H6', 38],
    ['M-12 -20L-26 -70', 17],
    ['M10 -20L20 -72', 17],
    ['M-6 -4L14 -10', 15],
  ) +
  line('M-10 4Q-2 8 6 2', 2.4) +
  path('M-20 58H24L30 170H-22Z', white);

const selfie: Draw = (width, height) =>
  people(cream, yellow, [technician, 0.44, 0.5, 1.25])(width, height) +
  place([width * 0.84, height * 0.7], victory, 1, 6);

/** An arm from the left that holds out a cup. */
const cupHeldOut =
  limbs(skin, ['M-230 80L-84 14', 34]) +
  place([-40, 40], mirrored(props.cup)) +
  limbs(skin, ['M-88 12L-78 8', 32], ['M-80 -4H-58', 15], ['M-80 8H-54', 15], ['M-80 20H-58', 15]);

const cheers: Draw = (width, height) =>
  ground(yellow)(width, height) +
  disc([width / 2, height / 2], height * 0.42, cream, false) +
  place([width / 2, height / 2], cupHeldOut + mirrored(cupHeldOut)) +
  sparkle([width / 2, height * 0.22], 2, accent);

const hills: Draw = (width, height) =>
  ground('#dfeee6')(width, height) +
  disc([width * 0.76, height * 0.2], 30, yellow, false) +
  patch(
    `M0 ${height * 0.5}Q${width * 0.25} ${height * 0.3} ${width * 0.5} ${height * 0.46}T${width} ${height * 0.4}V${height}H0Z`,
    '#b5d3c0',
  ) +
  patch(
    `M0 ${height * 0.62}Q${width * 0.3} ${height * 0.5} ${width * 0.6} ${height * 0.62}T${width} ${height * 0.58}V${height}H0Z`,
    '#9cc2ab',
  );

const lake: Draw = (width, height) =>
  hills(width, height) +
  patch(`M0 ${height * 0.62}H${width}V${height}H0Z`, '#a9d0dc') +
  line(`M20 ${height * 0.7}h60M${width - 90} ${height * 0.74}h66M40 ${height * 0.84}h40`, 4, '#ffffff90') +
  place(
    [width * 0.16, height * 0.6],
    path('M-34 0H34C28 14 -28 14 -34 0Z', '#e9b872') + path('M0 0V-46L26 -6Z', white),
  );

const room: Draw = (width, height) =>
  ground('#f6e7dc')(width, height) +
  patch(`M24 36H112V150H24ZM${width - 96} 30H${width - 26}V96H${width - 96}Z`, white) +
  patch('M32 44H64V142H32ZM72 44H104V142H72Z', '#bcd6e2') +
  patch(`M${width - 90} 90L${width - 68} 56 ${width - 52} 76 ${width - 44} 68 ${width - 32} 90Z`, '#f0a88c') +
  patch(`M0 ${height * 0.8}H${width}V${height}H0Z`, '#e6cdb8');

const emptyStreet: Draw = (width, height) =>
  ground('#cfe3df')(width, height) +
  disc([width * 0.8, 60], 26, yellow, false) +
  houses('#a9cbc2', height * 0.74) +
  patch(`M0 ${height * 0.74}H${width}V${height}H0Z`, '#8d9aa3');

const underUmbrella: Draw = (width, height) =>
  rain(width, height).split('<g ')[0] + place([width * 0.5, height * 0.66], props.umbrella, 1.7, -4);

/** Where technicians take pictures of themselves. */
const surroundings: Readonly<Record<string, Draw>> = {
  street: emptyStreet,
  park: hills,
  lake,
  room,
  night,
  rain: underUmbrella,
};

/** `woman-03-street`: somebody, and where. */
function selfPortrait(name: string): Draw | undefined {
  const [kind, number, where = ''] = name.split('-');
  const person = faces.get(`${kind}-${number}`);
  const behind = surroundings[where];
  if (!person || !behind) return;
  const waves = Number(number) % 2 === 0;
  return (width, height) =>
    behind(width, height) +
    place([width * (waves ? 0.42 : 0.5), height * 0.56], bust(person), 1.2) +
    (waves ? place([width * 0.84, height * 0.74], victory, 1, 6) : '');
}

const pictures: readonly (readonly [name: string, shape: keyof typeof shapes, draw: Draw])[] = [
  ['on-the-way', 'lying', street],
  ['packed-bag', 'square', onTable('#dfe8d8', white, props.bag)],
  ['cup-of-tea', 'upright', onTable('#f3e3c3', white, props.cup, 1.7)],
  ['selfie', 'upright', selfie],
  ['certificate', 'lying', onTable('#dbe6ec', white, props.certificate, 1.4)],
  ['studying', 'square', onTable('#e9e2f0', cream, props.books, 1.5)],
  [
    'colleagues',
    'lying',
    people(
      '#cfe3df',
      white,
      [colleague, 0.27, 0.48, 0.95],
      [friend, 0.75, 0.5, 0.95],
      [technician, 0.51, 0.56, 1.05],
    ),
  ],
  ['steamed-buns', 'square', onTable('#f7dfd3', cream, props.steamedBuns, 1.4)],
  ['sunrise', 'upright', sunrise],
  ['warm-stones', 'square', onTable('#e6ddd0', white, props.stones, 1.5)],
  ['cat', 'lying', onTable(yellow, cream, props.cat, 1.7)],
  ['fresh-towels', 'upright', onTable('#cfe3df', white, props.towels, 1.5)],
  ['rainy-day', 'upright', rain],
  ['noodles', 'square', onTable('#f3e3c3', white, props.noodles, 1.5)],
  ['thank-you-flowers', 'upright', onTable('#e9e2f0', white, props.bouquet, 1.7)],
  ['herbs', 'square', onTable('#dfe8d8', white, props.herbBowl, 1.7)],
  ['running-shoes', 'lying', onTable('#dbe6ec', white, props.shoes, 1.5)],
  ['late-shift', 'upright', night],
  [
    'new-oil',
    'square',
    onTable('#f7dfd3', white, place([-44, 0], props.pumpBottle) + place([44, 0], props.dropperBottle), 1.4),
  ],
  ['green-corner', 'upright', onTable(sand, yellow, props.pottedPlant, 1.8)],
  ['tea-with-a-colleague', 'lying', cheers],
  [
    'candlelight',
    'square',
    onTable(
      '#5a7189',
      '#f2cf7a',
      place([-50, 0], props.candle, 0.8) +
        place([0, 0], props.candle, 1.3) +
        place([56, 0], props.candle, 0.9),
      1.4,
    ),
  ],
  ['two-of-us', 'square', people('#f7dfd3', white, [colleague, 0.32, 0.46, 1], [friend, 0.7, 0.52, 1])],
  ['foot-bath', 'lying', onTable('#e9e2f0', cream, props.tub + place([0, -104], props.steam, 1.2), 1.4)],
  ['moxa', 'upright', onTable('#dfe8d8', cream, props.moxa, 1.5)],
  ['gua-sha', 'square', onTable('#cfe3df', white, props.scrapingBoard, 1.4)],
  ['cupping', 'lying', onTable('#f3e3c3', white, props.glassCups, 1.5)],
  ['gift', 'square', onTable('#e9e2f0', white, props.gift, 1.5)],
  ['dog', 'upright', onTable('#dbe6ec', cream, props.dog, 1.7)],
  ['basketball', 'square', onTable('#dfe8d8', cream, props.basketball, 1.6)],
  ['scroll', 'upright', onTable('#f6e7dc', white, place([0, -36], props.scroll), 1.5)],
  ['cake', 'square', onTable('#f7dfd3', white, props.cake, 1.5)],
  ['massage-table', 'lying', onTable('#e6ddd0', white, props.massageTable, 1.3)],
  ['swimming-goggles', 'lying', onTable('#cfe8ee', white, props.goggles, 1.5)],
  ...[...new Set(earlierPosts.flatMap((post) => post.pictures))].flatMap((name) => {
    const draw = selfPortrait(name);
    return draw ? [[name, 'upright', draw] as const] : [];
  }),
];

/** What technicians show in their posts. */
export const posts = pictures.map(([name, shape, draw]) => {
  const [width, height] = shapes[shape];
  return [`posts/${name}`, picture(width, height, draw(width, height))] as const;
});
