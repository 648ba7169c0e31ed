/*
 * Checks where the QR code lands for two code sizes.
 */
import { expect, test } from 'vitest';
import { placeQrCode } from './corvane-worker-share-poster.ts';

test('the modules of a code are whole pixels in the middle of its card', () => {
  expect(placeQrCode(33)).toEqual({ moduleSize: 6, left: 766, top: 1052 });
  // 37 modules with the margin: 270 / 37 gives 7, and 865 - 129.5 is cut to 735.
  expect(placeQrCode(29)).toEqual({ moduleSize: 7, left: 735 + 28, top: 1021 + 28 });
});
