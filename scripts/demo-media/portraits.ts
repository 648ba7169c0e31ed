import { backdrops } from './backdrops.ts';
import { createDealer } from './dealer.ts';
import { mensCuts, womensCuts } from './hair.ts';
import { cream, picture, sand, white, yellow } from './pen.ts';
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
const size = 1.35;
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

function portrait(person: Person): string {
  const facing = deal(sides) * size;
  return picture(
    300,
    400,
    `${deal(backdrops)}<g transform="translate(150 190) scale(${facing} ${size})">${bust(person)}</g>`,
  );
}

/** Who is on which portrait, for the other pictures that show them. */
export const faces = new Map<string, Person>();

function portraits(
  folder: string,
  kind: string,
  count: number,
  draw: (older: boolean) => Person,
): [string, string][] {
  return Array.from({ length: count }, (_, index) => {
    const name = `${kind}-${String(index + 1).padStart(2, '0')}`;
    const person = draw(index % 10 === 9);
    faces.set(name, person);
    return [`${folder}/${name}`, portrait(person)];
  });
}

/** The faces of the demo's technicians; every tenth is an older person. */
export const technicians = [
  ...portraits('technicians', 'woman', 29, woman),
  ...portraits('technicians', 'man', 16, man),
];

/** Those of customers who come again and again, and of the two whom one can sign in as. */
export const customers = [
  ...portraits('customers', 'her', 4, woman),
  ...portraits('customers', 'him', 2, man),
  ...portraits('customers', 'member', 2, woman),
];
