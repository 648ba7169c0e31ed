/*
 * Checks which words a status or category code is turned into, once as feedback and once as a
 * report, since the same status can read differently for the two.
 */
import { expect, test } from 'vitest';
import { categoryBadge, statusBadge } from './feedback-badges.ts';

test.each([
  ['RESOLVED', '已回复', '处理中'],
  ['WAITING_USER', '已回复', '处理中'],
  ['ACTIONED', '处理中', '已处理'],
  ['REJECTED', '处理中', '已处理'],
  ['CLOSED', '已关闭', '已关闭'],
  ['OPEN', '处理中', '处理中'],
])('%s reads %s for feedback and %s for a report', (status, feedback, report) => {
  expect(statusBadge(status, false).text).toBe(feedback);
  expect(statusBadge(status, true).text).toBe(report);
});

test('a report names its category itself', () => {
  expect(categoryBadge('广告诈骗', true)).toEqual({ text: '广告诈骗', color: '#328fe4' });
  // An unknown code of a feedback falls back to the entry for others instead of showing the raw
  // code.
  expect(categoryBadge('SOMETHING_NEW', false)).toEqual({ text: '其他', color: '#328fe4' });
});
