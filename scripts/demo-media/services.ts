import { guest } from './cast.ts';
import { mensCuts, womensCuts } from './hair.ts';
import {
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
import { bust, headOf } from './person.ts';
import * as props from './props.ts';

const wall = (colour: string) => patch('M0 0H300V300H0Z', colour);
const glow = (colour: string) => disc([150, 140], 112, colour, false);

/** Things on a table before a coloured wall. */
function stillLife(colour: string, light: string, things: string): string {
  return (
    wall(colour) + glow(light) + patch('M0 232H300V300H0Z', white, 0.6) + softShadow([150, 240], 110) + things
  );
}

const trouserLeg = path('M86 -10H146V74H86Z', '#a9c3d1') + path('M82 62H150V84H82Z', white);
const leg = path('M96 70C92 110 102 140 104 172H132C134 140 142 110 138 70Z', skin) + trouserLeg;

const lying =
  path('M28 262C24 176 72 122 150 122S276 176 272 262Z', white) +
  path('M34 214H266A22 22 0 0 1 266 276H34A22 22 0 0 1 34 214Z', yellow) +
  place([150, 200], headOf({ ...guest, hair: mensCuts.sidePart }));

const fromBehind =
  path('M52 300C50 196 78 158 116 148L134 136H166L184 148C222 158 250 196 248 300Z', white) +
  path('M134 100V138C140 150 160 150 166 138V100', skin) +
  path(
    'M150 20C186 20 200 44 196 78C194 110 176 122 150 122S106 110 104 78C100 44 114 20 150 20Z',
    '#33261f',
  ) +
  disc([150, 26], 17, '#33261f') +
  line('M150 176V246', 2.6, '#00000030');

const asleep =
  patch('M186 26H280V120H186Z', '#3c5068') +
  patch('M250 42A26 26 0 1 0 262 86A30 30 0 0 1 250 42Z', yellow) +
  sparkle([208, 60], 0.9, white) +
  sparkle([216, 98], 0.6, white) +
  path('M30 130H270A18 18 0 0 1 288 148V300H12V148A18 18 0 0 1 30 130Z', '#e9b872') +
  path('M58 150H242A24 24 0 0 1 242 236H58A24 24 0 0 1 58 150Z', white) +
  place([150, 184], headOf({ ...guest, hair: womensCuts.bobWithFringe, hairColour: '#1f1f1f' })) +
  path('M0 246C50 226 90 244 150 236S260 228 300 244V310H0Z', yellow) +
  path('M0 246C50 226 90 244 150 236S260 228 300 244V264C250 250 210 258 150 260S50 250 0 268Z', cream);

const scenes = {
  'full-body': wall('#dbe6ec') + glow(white) + lying + place([150, 150], props.bothHands(84, [-80, -190])),
  'shoulder-neck':
    wall(cream) +
    glow(yellow) +
    place([150, 130], bust(guest), 1.1) +
    place([150, 244], props.bothHands(74, [-130, -150])),
  back: `${wall('#dfe8d8') + glow(white) + fromBehind}<g transform="rotate(180 150 222)">${place([150, 212], props.bothHands(36, [-30, -130]))}</g>`,
  'foot-bath':
    stillLife('#f7dfd3', cream, place([150, 254], props.tub, 1.15)) +
    leg +
    place([300, 0], mirrored(leg)) +
    patch('M70 152Q150 184 230 152V172Q150 196 70 172Z', '#cfe8ee') +
    line('M84 166Q118 182 150 178T216 166', 3, white) +
    place([60, 110], props.steam, 1.2) +
    place([240, 110], props.steam, 1.2),
  head:
    wall('#e9e2f0') +
    glow(white) +
    place([150, 164], bust({ ...guest, hair: womensCuts.topKnot, hairColour: '#33261f' }), 1.35) +
    place([150, 104], props.bothHands(64, [-110, -130])),
  moxibustion: stillLife(
    '#dfe8d8',
    cream,
    place([104, 238], props.herbBowl, 1.1) + place([220, 238], props.moxa, 0.9),
  ),
  'gua-sha': stillLife(
    '#cfe3df',
    white,
    place([232, 238], props.dropperBottle, 1.1) + place([116, 232], props.scrapingBoard, 1.1),
  ),
  cupping: stillLife('#f3e3c3', white, place([150, 238], props.glassCups, 1.25)),
  stretching:
    wall(yellow) +
    glow(cream) +
    limbs('#a9c3d1', ['M76 262C30 180 66 84 132 50', 34], ['M224 262C270 180 234 84 168 50', 34]) +
    limbs(skin, ['M140 40H160', 32]) +
    line('M142 26V42M150 24V42M158 26V42', 2.6) +
    place(
      [150, 150],
      bust({ ...guest, hair: mensCuts.crop, hairColour: '#1f1f1f', clothesColour: '#a9c3d1' }),
      1.05,
    ),
  'aroma-oil': stillLife(
    '#e9e2f0',
    cream,
    place([92, 238], props.candle, 1.1) +
      place([156, 238], props.dropperBottle, 1.35) +
      place([222, 238], props.flower, 1.2),
  ),
  'hot-stones': stillLife(
    '#dbe6ec',
    sand,
    place([132, 238], props.stones, 1.3) + place([234, 238], props.flower, 0.9),
  ),
  sleep: wall('#5a7189') + asleep,
};

/** One picture for each service that can be booked. */
export const services = Object.entries(scenes).map(
  ([name, scene]) => [`services/${name}`, picture(300, 300, scene)] as const,
);
