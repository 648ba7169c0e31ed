/*
 * Checks the way from generations to ages and back, with a fixed year passed in so the results
 * don't depend on the clock.
 */
import { expect, test } from 'vitest';
import { agesOf, birthYearsOf, generationsIn } from './worker-ages.ts';

test('generations are ages of this year, and ages that fit one are this generation', () => {
  const { 不限: any = {}, '90后': nineties = {} } = generationsIn(2026);
  expect(agesOf(any, 2026)).toBeUndefined();
  expect(agesOf(nineties, 2026)).toEqual([27, 36]);
  expect(birthYearsOf([27, 36], 2026)).toEqual({ minBirthYear: 1990, maxBirthYear: 1999 });
  // 1940 gives 86 and 2020 gives 6, so both ends are cut to the limits.
  expect(agesOf({ minBirthYear: 1940, maxBirthYear: 2020 }, 2026)).toEqual([18, 60]);
});

test('the youngest generation ends with those who are of age, and with its decade', () => {
  const youngest = (year: number) => generationsIn(year)['00后']?.maxBirthYear;
  expect([youngest(2026), youngest(2027), youngest(2030)]).toEqual([2008, 2009, 2009]);
});
