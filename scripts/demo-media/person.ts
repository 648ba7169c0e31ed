import type { Hair } from './hair.ts';
import { accent, disc, ink, line, patch, path, place, stroke, white, yellow } from './pen.ts';

export interface Person {
  skin: string;
  /** Half the width of the face, from 40 to 50. */
  faceHalf: number;
  /** How far the chin lies below the eyes, from 50 to 60. */
  chin: number;
  /** From 16 (pointed) to 38 (broad). */
  jaw: number;
  hair: (faceHalf: number, colour: string) => Hair;
  hairColour: string;
  eyes: keyof typeof eyes;
  brows: keyof typeof brows;
  mouth: keyof typeof mouths;
  glasses?: keyof typeof glasses;
  extras: readonly (keyof typeof extras)[];
  clothes: keyof typeof clothes;
  clothesColour: string;
  /** Half the width of the shoulders, from 88 to 106. */
  shoulders: number;
  /** Degrees by which the head leans. */
  tilt: number;
}

const both = (draw: (side: 1 | -1) => string) => draw(-1) + draw(1);

const eyes = {
  round: both((side) => disc([side * 18, 0], 3.6, ink, false)),
  lashes: both(
    (side) =>
      disc([side * 18, 1], 3.6, ink, false) + line(`M${side * 15} -3Q${side * 20} -6 ${side * 25} -1`, 2.4),
  ),
  wide: both(
    (side) => disc([side * 20, 0], 4.2, ink, false) + disc([side * 20 - 1.4, -1.4], 1.3, white, false),
  ),
  smiling: both((side) => line(`M${side * 12} 2Q${side * 18} -6 ${side * 24} 2`)),
  closed: both((side) => line(`M${side * 11} -1Q${side * 18} 6 ${side * 25} -1`)),
  narrow: both((side) => line(`M${side * 13} 0Q${side * 19} -4 ${side * 25} 0`, 3.6)),
};

const brows = {
  soft: both((side) => line(`M${side * 11} -14Q${side * 18} -18 ${side * 26} -13`, 2.6)),
  straight: both((side) => line(`M${side * 11} -14L${side * 26} -14`, 3.4)),
  bold: both((side) => line(`M${side * 10} -13Q${side * 20} -19 ${side * 28} -13`, 4.8)),
  high: both((side) => line(`M${side * 12} -18Q${side * 19} -22 ${side * 26} -17`, 2.4)),
};

const mouths = {
  smile: line('M-10 28Q0 37 10 28'),
  small: line('M-6 30Q0 35 6 30'),
  aside: line('M-8 30Q4 36 11 27'),
  laugh: path('M-13 26H13C12 38 6 42 0 42S-12 38 -13 26Z', white),
  open: path('M-9 27Q0 30 9 27C8 36 4 38 0 38S-8 36 -9 27Z', accent),
};

const glasses = {
  round:
    both((side) => `<circle cx="${side * 19}" cy="1" r="14" fill="#ffffff" fill-opacity=".35"/>`) +
    line('M-5 -1Q0 -4 5 -1'),
  square:
    both(
      (side) =>
        `<rect x="${side * 19 - 15}" y="-11" width="30" height="23" rx="6" fill="#ffffff" fill-opacity=".3"/>`,
    ) + line('M-4 -2H4'),
  halfRim: both(
    (side) =>
      line(`M${side * 5} -7H${side * 33}`, 4.4) +
      line(`M${side * 5} -7Q${side * 6} 11 ${side * 19} 11T${side * 33} -7`, 1.8),
  ),
};

const extras = {
  freckles: () =>
    [-24, -18, -12, 12, 18, 24].map((x) => disc([x, 13 + (Math.abs(x) % 4)], 1.3, '#c98560', false)).join(''),
  mole: () => disc([15, 22], 1.9, ink, false),
  moustache: () => path('M-14 23Q-7 15 0 19Q7 15 14 23Q6 24 0 22Q-6 24 -14 23Z', ink, 'stroke-width="1.4"'),
  laughLines: (half: number) =>
    both((side) =>
      line(
        `M${side * (half - 8)} -2l${side * 5} -3m0 7l${side * -5} -1M${side * 19} 20q${side * 4} 6 0 12`,
        1.8,
      ),
    ),
  earrings: (half: number) => both((side) => disc([side * (half + 5), 19], 3.6, yellow)),
  dimples: () => both((side) => line(`M${side * 16} 25q${side * 3} 3 ${side} 7`, 2)),
};

const clothes = {
  tee: (colour: string) =>
    line('M-24 88C-18 112 18 112 24 88') +
    patch('M-24 88C-18 112 18 112 24 88L30 90C24 120 -24 120 -30 90Z', white, colour === white ? 0 : 0.45),
  polo: () =>
    path('M-21 84L-34 98 -14 118 0 102 14 118 34 98 21 84 0 102Z', white) +
    line('M0 102V136') +
    disc([6, 120], 1.6, ink, false),
  tunic: () =>
    path('M-22 80C-26 90 -24 100 -20 104L0 112 20 104C24 100 26 90 22 80L0 100Z', white) +
    line('M0 112C12 120 26 140 26 180V262') +
    [136, 166, 196].map((y) => line(`M${y === 136 ? 16 : 20} ${y}h14`, 4.4, accent)).join(''),
  vNeck: () => path('M-20 84L0 128 20 84 30 90 0 146 -30 90Z', white),
  hoodie: () =>
    path(
      'M-24 80C-54 84 -52 116 -26 122 -10 126 10 126 26 122 52 116 54 84 24 80 20 104 -20 104 -24 80Z',
      white,
    ) + line('M-12 124V156M12 124V150', 3),
  apron: () =>
    line('M-24 88C-18 110 18 110 24 88') +
    path(
      'M-44 98C-44 130 -40 140 -40 150H40C40 140 44 130 44 98L36 95C34 120 30 126 26 128H-26C-30 126 -34 120 -36 95ZM-40 150C-56 160 -62 180 -62 262H62C62 180 56 160 40 150Z',
      yellow,
    ),
  cardigan: () =>
    path('M-24 86C-20 130 -12 160 0 176 12 160 20 130 24 86C18 108 -18 108 -24 86Z', white) +
    line('M0 176V262') +
    disc([-8, 196], 2.6, white) +
    disc([-8, 226], 2.6, white),
};

/** The point between the eyes lies at 0, 0. Hair that falls behind the shoulders comes apart from the rest. */
function head(person: Person): { behind: string; front: string } {
  const { faceHalf, chin, jaw, skin, tilt } = person;
  const hair = person.hair(faceHalf, person.hairColour);
  const face = `M${-faceHalf} -8C${-faceHalf} -70 ${faceHalf} -70 ${faceHalf} -8V4C${faceHalf} 28 ${jaw} ${chin} 0 ${chin}S${-faceHalf} 28 ${-faceHalf} 4Z`;
  const ear = (side: number) =>
    `M${side * (faceHalf - 2)} -8C${side * (faceHalf + 13)} -12 ${side * (faceHalf + 11)} 18 ${side * (faceHalf - 2)} 14`;
  const front = [
    hair.overShoulders ?? '',
    both((side) => path(ear(side), skin)),
    path(face, skin),
    both((side) =>
      place(
        [side * (faceHalf - 17), 17],
        patch('M-7.5 0a7.5 7.5 0 1 0 15 0a7.5 7.5 0 1 0 -15 0', accent, 0.25),
      ),
    ),
    line('M1 8Q5 15 -1 16', 2.4),
    mouths[person.mouth],
    ...person.extras.map((name) => extras[name](faceHalf)),
    person.glasses ? glasses[person.glasses] : '',
    eyes[person.eyes],
    brows[person.brows],
    hair.overFace,
  ].join('');
  const leaning = (drawing = '') => `<g transform="rotate(${tilt} 0 60)">${drawing}</g>`;
  return { behind: leaning(hair.behind), front: leaning(front) };
}

function body({ shoulders, skin, clothes: kind, clothesColour }: Person): string {
  const neck = shoulders / 5.4;
  const fold = (side: number) => `M${side * (shoulders - 26)} 262q0 -42 ${side * -6} -82`;
  return [
    path(
      `M${-shoulders} 262C${-shoulders - 2} 150 ${-shoulders + 8} 114 -48 98L${-neck} 84H${neck}L48 98C${shoulders - 8} 114 ${shoulders + 2} 150 ${shoulders} 262Z`,
      clothesColour,
    ),
    path(`M${-neck} 36V86C${-neck + 3} 102 ${neck - 3} 102 ${neck} 86V36`, skin),
    patch(`M${-neck + stroke / 2} 48V62C-6 74 12 72 ${neck - stroke / 2} 60V44Z`, '#9c5a3c', 0.22),
    clothes[kind](clothesColour),
    both((side) => line(fold(side))),
  ].join('');
}

/** Head and shoulders; the point between the eyes lies at 0, 0 and the picture should end above 250. */
export function bust(person: Person): string {
  const { behind, front } = head(person);
  return behind + place([0, -12], body(person)) + front;
}

/** A head alone, for those who lie down. */
export function headOf(person: Person): string {
  const { behind, front } = head(person);
  return behind + front;
}
