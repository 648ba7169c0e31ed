import { cream, line, type Point, patch, place, sand, white, yellow } from './pen.ts';

const leaf = 'M0 0C-16 -10 -20 -34 0 -52C20 -34 16 -10 0 0Z';

function plant(at: Point, green: string, size = 1): string {
  const leaves = [-52, -26, 0, 26, 52].map((turn) =>
    place([0, 0], patch(leaf, green), turn ? 1.2 : 1.5, turn),
  );
  return place(at, leaves.join('') + patch('M-22 -4H22L16 44H-16Z', white), size);
}

function lamp([x, y]: Point, shade: string): string {
  return (
    line(`M${x} 0V${y}`, 3, '#00000030') +
    patch(`M${x - 16} ${y}H${x + 16}L${x + 36} ${y + 42}H${x - 36}Z`, shade) +
    patch(`M${x - 30} ${y + 42}H${x + 30}L${x + 80} 260H${x - 80}Z`, white, 0.25)
  );
}

interface Backdrop {
  readonly wall: string;
  readonly things: string;
}

/** Rooms behind a portrait of 300 by 400, in flat colours so that they keep back. */
export const backdrops: readonly Backdrop[] = [
  { wall: cream, things: patch('M150 40A130 130 0 1 1 149 40Z', yellow, 0.75) },
  {
    wall: '#dbe6ec',
    things:
      patch('M18 30H110V190H18Z', white) +
      patch('M26 38H60V182H26ZM68 38H102V182H68Z', '#bcd6e2') +
      plant([262, 250], '#8fb08a', 1.2),
  },
  { wall: sand, things: lamp([244, 60], yellow) + patch('M0 330H300V400H0Z', '#e6d9c6') },
  { wall: '#dfe8d8', things: plant([44, 270], '#86a883', 1.5) + plant([272, 190], '#9dbb95', 0.9) },
  {
    wall: '#f7dfd3',
    things:
      patch('M196 40H284V130H196Z', white) +
      patch('M204 122L228 84 246 106 258 94 276 122Z', '#f0a88c') +
      patch('M20 90H90V98H20Z', white) +
      patch('M28 60H40V90H28ZM44 52H54V90H44ZM58 66H82V90H58Z', '#f0a88c'),
  },
  {
    wall: '#e9e2f0',
    things: patch('M0 0H64C60 120 44 240 0 330ZM300 0H236C240 120 256 240 300 330Z', white, 0.8),
  },
  {
    wall: '#cfe3df',
    things:
      patch('M0 250Q70 200 150 236T300 220V400H0Z', '#a9cbc2') + patch('M226 40A28 28 0 1 1 225 40Z', yellow),
  },
  { wall: yellow, things: patch('M-20 300C60 160 120 360 320 120V400H-20Z', cream, 0.8) },
  {
    wall: '#f3e3c3',
    things: [0, 1, 2, 3, 4]
      .map((index) => patch(`M${index * 66 - 4} 0H${index * 66 + 26}V400H${index * 66 - 4}Z`, white, 0.45))
      .join(''),
  },
];
