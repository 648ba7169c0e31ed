import { expect, test } from 'vitest';
import { pageDots } from './gallery-page-dots.tsx';

test.each([
  [0, 12, 0, [8, 6, 6, 6, 6, 6, 6, 6, 4]],
  [6, 12, 2, [4, 6, 6, 6, 8, 6, 6, 6, 4]],
  [11, 12, 3, [4, 6, 6, 6, 6, 6, 6, 6, 8]],
  [1, 2, 0, [6, 8]],
])('picture %i of %i: dots from %i on', (current, count, first, sizes) => {
  const dots = pageDots(current, count);
  expect(dots.map(({ size }) => size)).toEqual(sizes);
  expect(dots[0]?.page).toBe(first);
});
