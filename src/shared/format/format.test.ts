import { describe, expect, test } from 'vitest';
import { unbrokenAddress } from './addresses.ts';
import { comingDayText, dateTimeText, daysBetween, exactTimeText, pastDayText } from './dates.ts';
import { distanceLimitText, placeDistanceText, workerDistanceText } from './distances.ts';
import { yuanFigures, yuanText } from './money.ts';

test.each([
  [0, '0.00', '0', '0'],
  [5, '0.05', '0.05', '0.05'],
  [1200, '12.00', '12', '12'],
  [1250, '12.50', '12.50', '12.5'],
  [10000, '100.00', '100', '100'],
  [-300, '-3.00', '-3', '-3'],
])('writes %d cents as %s, %s or %s', (cents, full, even, trimmed) => {
  expect([yuanFigures(cents), yuanFigures(cents, 'even'), yuanFigures(cents, 'trimmed')]).toEqual([
    full,
    even,
    trimmed,
  ]);
  expect(yuanText(cents)).toBe(`¥${full}`);
});

test.each([
  [999, '999米', '999米'],
  [1000, '1.0公里', '1千米'],
  [1500, '1.5公里', '1.5千米'],
  [1999, '2.0公里', '2.0千米'],
  [12345, '12.3公里', '12.3千米'],
])('writes %d metres to a place as %s, to a technician as %s', (meters, place, worker) => {
  expect(placeDistanceText(meters)).toBe(place);
  expect(workerDistanceText(meters)).toBe(worker);
});

test('writes distances with another unit, with a gap, and as a limit', () => {
  expect(placeDistanceText(1540, { gap: ' ' })).toBe('1.5 公里');
  expect(placeDistanceText(999.6, { unit: '千米' })).toBe('1000米');
  expect(distanceLimitText(10_000)).toBe('10km');
});

describe('days', () => {
  const today = new Date(2025, 0, 1, 23, 59);

  test('are counted by midnights', () => {
    expect(daysBetween(today, new Date(2025, 0, 2, 0, 1))).toBe(1);
    expect(daysBetween(today, new Date(2024, 11, 31, 0, 1))).toBe(-1);
  });

  test.each([
    [1, '今天'],
    [2, '明天'],
    [3, '后天'],
    [5, '周日'],
  ])('to come: 1 January and %d January is %s', (day, text) => {
    expect(comingDayText(new Date(2025, 0, day), today)).toBe(text);
  });

  test('gone by have a year when it was another one', () => {
    expect(pastDayText(new Date(2024, 11, 31), today)).toBe('昨天');
    expect(pastDayText(new Date(2024, 11, 30), today)).toBe('2024年12月30日');
    expect(pastDayText(new Date(2025, 2, 7), new Date(2025, 2, 10))).toBe('3月7日');
  });
});

test('pads the parts of a date and time', () => {
  const date = new Date(2024, 2, 5, 9, 7, 4);
  expect(dateTimeText(date)).toBe('2024-03-05 09:07');
  expect(exactTimeText(date)).toBe('2024-03-05 09:07:04');
});

test('an address breaks between its parts, never between a number and what it counts', () => {
  const parts = (address: string) => unbrokenAddress(address).split(' ');
  expect(parts('文新家园 5 幢 2 单元 1203 室')).toEqual([
    '文新家园',
    '5\u00a0幢',
    '2\u00a0单\u2060元',
    '1203\u00a0室',
  ]);
  expect(parts('海创园3号楼 前台')).toEqual(['海创园3号\u2060楼', '前台']);
});
