/*
 * Checks in two tables how a subject loses its category label and when a text is too short to
 * send.
 */
import { expect, test } from 'vitest';
import { feedbackSummary, submissionRefusal } from './feedback-texts.ts';

// The second row keeps its label, because that one belongs to another category.
test.each([
  ['BUG', '功能异常：打不开', '打不开'],
  ['BUG', '产品建议：打不开', '产品建议：打不开'],
  ['APPEAL', '对退款有异议', '对退款有异议'],
])('a feedback of the category %s says %s: %s', (category, subject, summary) => {
  expect(feedbackSummary({ category, subject })).toBe(summary);
});

// Spaces around the text don't count: " 四个字呢 " has six characters but only four after trimming.
test.each([
  ['feedback', '   ', '请填写反馈内容'],
  ['feedback', ' 四个字呢 ', '请至少填写 5 个字'],
  ['report', '', '请填写事实描述'],
  ['report', '四个字呢', '事实描述至少填写 5 个字'],
  ['report', '这里五个字', undefined],
] as const)('a %s of %j: %s', (kind, text, refusal) => {
  expect(submissionRefusal(kind, text)).toBe(refusal);
});
