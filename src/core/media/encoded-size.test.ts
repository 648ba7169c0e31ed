import { expect, test } from 'vitest';
import { encodedSize } from './encoded-size.ts';

test.each([
  ['by its shorter side', 'jpeg', [4000, 3000], [1600, 1200]],
  ['never up', 'webp', [800, 600], [800, 600]],
  ['whole, though WebP holds only so much', 'webp', [1000, 20_000], [819, 16_383]],
  ['as it is where the format holds it', 'jpeg', [1000, 20_000], [1000, 20_000]],
] as const)('a picture is scaled %s', (_, format, [width, height], [newWidth, newHeight]) => {
  expect(encodedSize({ width, height }, { format, minimumSide: 1200 })).toEqual({
    width: newWidth,
    height: newHeight,
  });
});

test('a picked picture fits into a square', () => {
  const encoding = { format: 'jpeg', maximumSide: 1600 } as const;
  expect(encodedSize({ width: 4000, height: 3000 }, encoding)).toEqual({ width: 1600, height: 1200 });
});
