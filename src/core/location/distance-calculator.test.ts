/*
 * Checks the distance against a known arc: π × 6,371,000 / 180 ≈ 111,194.9 m, within the half
 * metre that `toBeCloseTo` allows at 0 digits.
 */
import { expect, test } from 'vitest';
import { DistanceCalculator } from './distance-calculator.ts';

test('one degree of latitude is about 111 km', () => {
  const place = { latitude: 30, longitude: 120 };
  expect(DistanceCalculator.between(place, place)).toBe(0);
  expect(DistanceCalculator.between(place, { latitude: 31, longitude: 120 })).toBeCloseTo(111_195, 0);
});
