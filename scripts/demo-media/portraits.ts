import { backdrops } from './backdrops.ts';
import { createDealer } from './dealer.ts';
import { mensCuts, womensCuts } from './hair.ts';
import { cream, patch, picture, sand, white, yellow } from './pen.ts';
import { bust, type Person } from './person.ts';

const { deal, between } = createDealer(20);

const skins = ['#ffe3cd', '#ffdcc2', '#fbcfae', '#f6c6a0', '#eeb58c'];
const youngHair = ['#1f1f1f', '#1f1f1f', '#33261f', '#5b3b2e', '#7d4f36'];
const greyHair = ['#9a948c', '#c9c4bc'];
const fabrics = [white, yellow, sand, cream, '#a9c3d1', '#b7cba8', '#eeb49c', '#4d5b68', '#cdbfe0'];
const clothes: Person['clothes'][] = ['tee', 'polo', 'tunic', 'vNeck', 'hoodie', 'apron', 'cardigan'];
const expressions: Pick<Person, 'eyes' | 'mouth'>[] = [
  { eyes: 'round', mouth: 'smile' },
  { eyes: 'round', mouth: 'aside' },
  { eyes: 'wide', mouth: 'small' },
  { eyes: 'wide', mouth: 'laugh' },
  { eyes: 'smiling', mouth: 'smile' },
  { eyes: 'smiling', mouth: 'open' },
  { eyes: 'narrow', mouth: 'smile' },
  { eyes: 'narrow', mouth: 'laugh' },
];
const lashes: Pick<Person, 'eyes' | 'mouth'>[] = [
  { eyes: 'lashes', mouth: 'smile' },
  { eyes: 'lashes', mouth: 'laugh' },
  { eyes: 'lashes', mouth: 'aside' },
];
const womensExpressions = [...expressions, ...lashes];
const womensBrows: Person['brows'][] = ['soft', 'high', 'straight'];
const mensBrows: Person['brows'][] = ['bold', 'straight', 'soft'];
const spectacles: Person['glasses'][] = ['round', 'square', 'halfRim', ...Array(7).fill(undefined)];
const sides = [1, -1];
const tilts = [-5, -3, 0, 0, 3, 5];
const womensExtras: Person['extras'][] = [
  [],
  [],
  ['freckles'],
  ['mole'],
  ['dimples'],
  ['earrings'],
  ['earrings'],
  ['earrings'],
];
const mensExtras: Person['extras'][] = [[], [], [], ['moustache'], ['mole'], ['dimples']];
const womensHair = Object.values(womensCuts);
const { receding, ...youngMensCuts } = mensCuts;
const mensHair = Object.values(youngMensCuts);

function woman(older: boolean): Person {
  return {
    skin: deal(skins),
    faceHalf: between(41, 46),
    chin: between(50, 57),
    jaw: between(16, 30),
    hair: older ? deal([womensCuts.pixie, womensCuts.lowKnot, womensCuts.bob]) : deal(womensHair),
    hairColour: deal(older ? greyHair : youngHair),
    ...deal(womensExpressions),
    brows: deal(womensBrows),
    glasses: deal(spectacles),
    extras: older ? ['laughLines', 'earrings'] : deal(womensExtras),
    clothes: deal(clothes),
    clothesColour: deal(fabrics),
    shoulders: between(82, 90),
    tilt: deal(tilts),
  };
}

function man(older: boolean): Person {
  return {
    skin: deal(skins),
    faceHalf: between(43, 49),
    chin: between(53, 60),
    jaw: between(26, 40),
    hair: older ? receding : deal(mensHair),
    hairColour: deal(older ? greyHair : youngHair),
    ...deal(expressions),
    brows: deal(mensBrows),
    glasses: deal(spectacles),
    extras: older ? ['laughLines'] : deal(mensExtras),
    clothes: deal(clothes),
    clothesColour: deal(fabrics),
    shoulders: between(94, 104),
    tilt: deal(tilts),
  };
}

/** Who is on which portrait, for the other pictures that show them. */
export const faces = new Map<string, Person>();

type Picture = readonly [name: string, svg: string];

/** Everybody sits for a portrait in a room, and for a square one before a plain wall, which stays clear when it is small. */
function sittings(kind: string, count: number, draw: (older: boolean) => Person) {
  return Array.from({ length: count }, (_, index): { portrait: Picture; face: Picture } => {
    const name = `${kind}-${String(index + 1).padStart(2, '0')}`;
    const person = draw(index % 10 === 9);
    faces.set(name, person);
    const facing = deal(sides);
    const { wall, things } = deal(backdrops);
    const before = (width: number, height: number) => patch(`M0 0H${width}V${height}H0Z`, wall);
    const seat = (x: number, y: number, size: number) =>
      `<g transform="translate(${x} ${y}) scale(${facing * size} ${size})">${bust(person)}</g>`;
    return {
      portrait: [`technicians/${name}`, picture(300, 400, before(300, 400) + things + seat(150, 190, 1.35))],
      face: [`faces/${name}`, picture(300, 300, before(300, 300) + seat(150, 153, 1.35))],
    };
  });
}

const technicians = [...sittings('woman', 29, woman), ...sittings('man', 16, man)];
/** Those who come again and again, and the two whom one can sign in as. */
const customers = [...sittings('her', 4, woman), ...sittings('him', 2, man), ...sittings('member', 2, woman)];

/** Everybody in the demo; of ten technicians one is an older person. */
export const people: readonly Picture[] = [
  ...technicians.map(({ portrait }) => portrait),
  ...[...technicians, ...customers].map(({ face }) => face),
];
