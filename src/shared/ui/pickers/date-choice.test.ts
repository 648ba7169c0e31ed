import { expect, test } from 'vitest';
import { boundsOf, type Day, settled, turnDay, turnMonth, turnYear } from './date-choice.ts';

const on = (text: string): Day => {
  const [year = 0, month = 0, day = 0] = text.split('-').map(Number);
  return { year, month, day };
};
const wide = { first: on('1900-01-01'), last: on('2030-12-31') };
const narrow = { first: on('2024-03-15'), last: on('2026-05-20') };

test.each([
  ['the leap day in another year', turnYear(settled(on('2024-02-29')), 2025, wide), '2025-02-28'],
  ['the 31st in a leap February', turnMonth(settled(on('2024-01-31')), 2, wide), '2024-02-29'],
  ['the 31st in another February', turnMonth(settled(on('2023-01-31')), 2, wide), '2023-02-28'],
  ['back into the first month', turnYear(settled(on('2025-01-10')), 2024, narrow), '2024-03-15'],
  ['on into the last month', turnYear(settled(on('2025-11-30')), 2026, narrow), '2026-05-20'],
  ['a day', turnDay(settled(on('2025-11-30')), 7, narrow), '2025-11-07'],
])('%s', (_, choice, expected) => expect(choice.selected).toEqual(on(expected)));

test('a month that only passes by takes no days away', () => {
  const passing = turnMonth(settled(on('2023-01-31')), 2, wide);
  expect(turnMonth(passing, 3, wide).selected).toEqual(on('2023-03-31'));
  expect(turnMonth(settled(passing.selected), 3, wide).selected).toEqual(on('2023-03-28'));
});

test('the wheels end where the range does', () => {
  expect(boundsOf(on('2024-03-20'), narrow)).toEqual({
    firstMonth: 3,
    lastMonth: 12,
    firstDay: 15,
    lastDay: 31,
  });
  expect(boundsOf(on('2026-05-01'), narrow)).toEqual({
    firstMonth: 1,
    lastMonth: 5,
    firstDay: 1,
    lastDay: 20,
  });
});
