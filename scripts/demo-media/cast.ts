import { mensCuts, womensCuts } from './hair.ts';
import { white } from './pen.ts';
import type { Person } from './person.ts';

/** Who appears in more than one picture. */

export const guest: Person = {
  skin: '#fbcfae',
  faceHalf: 44,
  chin: 54,
  jaw: 26,
  hair: womensCuts.bob,
  hairColour: '#5b3b2e',
  eyes: 'closed',
  brows: 'soft',
  mouth: 'smile',
  extras: [],
  clothes: 'tee',
  clothesColour: white,
  shoulders: 92,
  tilt: 0,
};

export const technician: Person = {
  skin: '#ffdcc2',
  faceHalf: 44,
  chin: 54,
  jaw: 24,
  hair: womensCuts.topKnot,
  hairColour: '#1f1f1f',
  eyes: 'smiling',
  brows: 'soft',
  mouth: 'smile',
  extras: [],
  clothes: 'apron',
  clothesColour: white,
  shoulders: 88,
  tilt: 0,
};
export const colleague: Person = {
  ...technician,
  hair: mensCuts.sidePart,
  hairColour: '#5b3b2e',
  eyes: 'round',
  shoulders: 98,
};
export const friend: Person = {
  ...technician,
  hair: womensCuts.bobWithFringe,
  skin: '#fbcfae',
  eyes: 'lashes',
  mouth: 'laugh',
};
