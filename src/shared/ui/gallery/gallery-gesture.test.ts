import { expect, test, vi } from 'vitest';
import { closesAt } from './drag-to-close.ts';
import { GalleryGesture, meaningOf } from './gallery-gesture.ts';

test.each([
  [10, 3, 'paging'],
  [-10, 3, 'paging'],
  [9, 6, 'undecided'],
  [15, 11, 'paging'],
  [5, 20, 'dismissing'],
  [0, -20, 'ignored'],
  [0, 18, 'undecided'],
])('a movement of %i, %i on a whole photo is %s', (x, y, meaning) => {
  expect(meaningOf({ x, y })).toBe(meaning);
});

test.each([
  [140, 0, 800, true],
  [139, 0, 800, false],
  [132, 0, 600, true],
  [100, 950, 800, true],
  [100, 850, 800, false],
  [36, 2000, 800, false],
  [150, -400, 800, false],
])('let go %i px down at %i px/s on a screen of %i: closes is %s', (distance, speed, height, closes) => {
  expect(closesAt(distance, speed, height)).toBe(closes);
});

const touch = (x: number) => ({ focal: { x, y: 0 }, spread: 0, count: 1, time: x });

function touchedPhoto({ isTurning = false } = {}) {
  const pager = { isTurning, catch: vi.fn(), drag: vi.fn(), release: vi.fn() };
  const photo = { isZoomed: false, catch: vi.fn() };
  const closing = { isLeaving: false, catch: vi.fn(), putBack: vi.fn() };
  return { pager, gesture: new GalleryGesture({ pager, photo, closing } as never) };
}

test('a finger catches pages on their way, and lets them go without another movement', () => {
  const { pager, gesture } = touchedPhoto({ isTurning: true });
  gesture.start(touch(0));
  expect(pager.catch).toHaveBeenCalledOnce();
  gesture.end({ x: 0, y: 0 }, 900);
  expect(pager.release).toHaveBeenCalledOnce();
});

test('a photo that was left moves the pager no more, even when its page goes', () => {
  const { pager, gesture } = touchedPhoto();
  gesture.start(touch(0));
  gesture.move(touch(40), touch(0));
  gesture.end({ x: 500, y: 0 }, 50);
  expect(pager.drag.mock.calls).toEqual([[40]]);
  expect(pager.release.mock.calls).toEqual([[500]]);
  gesture.cancel();
  expect(pager.release).toHaveBeenCalledTimes(1);
});
