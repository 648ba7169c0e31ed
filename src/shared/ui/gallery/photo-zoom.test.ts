import { expect, test } from 'vitest';
import { boundedZoom, fittedSize, scaledAround, unzoomed } from './photo-zoom.ts';

const page = { width: 360, height: 800 };
const band = { top: 48, bottom: 770 };

test('a photo wider than the screen leaves no room beside it, a flat one lies in the middle of the band', () => {
  const room = { page, photo: fittedSize({ width: 1200, height: 800 }, page), ...band };
  const { x, y, scale } = boundedZoom({ scale: 2, x: 50, y: 300 }, room);
  expect({ x, scale }).toEqual({ x: 0, scale: 2 });
  const photoTop = y + 280 * 2;
  expect(photoTop - band.top).toBe(band.bottom - (photoTop + 240 * 2));
  expect(boundedZoom({ scale: 2, x: -900, y: 0 }, room).x).toBe(-360);
});

test('a tall photo can be pushed until its ends reach the band', () => {
  const room = { page, photo: fittedSize({ width: 360, height: 800 }, page), ...band };
  expect(boundedZoom({ scale: 2, x: 0, y: 500 }, room).y).toBe(band.top);
  expect(boundedZoom({ scale: 2, x: 0, y: -5000 }, room).y + 1600).toBe(band.bottom);
});

test('neither a whole photo nor one that is not there yet is ever moved', () => {
  const photo = { width: 360, height: 240 };
  expect(boundedZoom({ scale: 1, x: 40, y: 40 }, { page, photo, ...band })).toBe(unzoomed);
  expect(boundedZoom({ scale: 3, x: 0, y: 0 }, { page, photo: undefined, ...band })).toBe(unzoomed);
  expect(fittedSize({ width: 0, height: 0 }, page)).toBeUndefined();
});

test('what lies under the fingers stays under them', () => {
  const focal = { x: 90, y: 200 };
  const zoom = scaledAround(focal, scaledAround({ x: 0, y: 0 }, unzoomed, 2), 3);
  expect((focal.x - zoom.x) / zoom.scale).toBeCloseTo(45);
  expect((focal.y - zoom.y) / zoom.scale).toBeCloseTo(100);
});
