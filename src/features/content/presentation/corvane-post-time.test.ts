/*
 * Pins the label on both sides of each unit's limit, counting back from one fixed noon, with a
 * time in the future as well.
 */
import { expect, test } from 'vitest';
import { corvanePostTimeLabel } from './corvane-post-time.ts';

const now = new Date(2027, 2, 13, 12);
const hour = 3600;

test.each([
  [-300, '刚刚'],
  [59, '刚刚'],
  [60, '1分钟前'],
  [hour - 1, '59分钟前'],
  [hour, '1小时前'],
  [24 * hour - 1, '23小时前'],
  [24 * hour, '1天前'],
  [8 * 24 * hour - 1, '7天前'],
  [8 * 24 * hour, '3月5日'],
])('%i seconds ago', (seconds, label) => {
  expect(corvanePostTimeLabel(new Date(now.getTime() - seconds * 1000), now)).toBe(label);
});
