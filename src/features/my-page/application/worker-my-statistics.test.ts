import { expect, test } from 'vitest';
import { positivePercent } from './worker-my-statistics.ts';

test.each([
  [10, 3, 70],
  [3, 1, 67],
  [1, 1, 0],
  [0, 0, undefined],
])('%i reviews, %i of them bad: %s %%', (reviewCount, lowScoreCount, percent) => {
  expect(positivePercent({ reviewCount, lowScoreCount })).toBe(percent);
});
