import { expect, test } from 'vitest';
import {
  atMost,
  bankCardNumberFormatter,
  chineseMainlandPhoneFormatter,
  digitsOnly,
  type InputFormatter,
} from './input-formatter.ts';

/** `|` is the caret. */
const edit = (format: InputFormatter, typed: string, previous = '') => {
  const { text, caret } = format({ text: typed.replace('|', ''), caret: typed.indexOf('|') }, previous);
  return `${text.slice(0, caret)}|${text.slice(caret)}`;
};

const thirtyFive = '12345678901234567890123456789012345';

test.each<[string, InputFormatter, string, string]>([
  ['card: other characters', bankCardNumberFormatter, '1234abc5678|', '1234 5678|'],
  ['card: typing in the middle', bankCardNumberFormatter, '12934| 5678 90', '1293 4567 890|'],
  ['card: too long', bankCardNumberFormatter, `${thirtyFive}|`, '1234 5678 9012 3456 7890 1234 5678 90|'],
  ['phone: other characters', chineseMainlandPhoneFormatter, 'a1-2 3|', '123|'],
  ['phone: pasted with the code', chineseMainlandPhoneFormatter, '+86 13800138000|', '13800138000|'],
  ['phone: starting with 86', chineseMainlandPhoneFormatter, '86138001380|', '86138001380|'],
  ['phone: too long', chineseMainlandPhoneFormatter, '138001380001|', '13800138000|'],
  ['digits: the caret stays', digitsOnly, '1a2|3', '12|3'],
])('%s', (_, format, typed, shaped) => expect(edit(format, typed)).toBe(shaped));

test.each([
  ['what fits of a paste goes in', '张三李四王五|', '张三', '张三李四王|'],
  ['nothing is pushed out at the end', '张新|三李四王', '张三李四王', '张|三李四王'],
  ['a family is one character', '👨‍👩‍👧👍🏽🇨🇳你好|', '', '👨‍👩‍👧👍🏽🇨🇳你好|'],
  ['a text that was too long may get shorter', '一二三四五六|', '一二三四五六七', '一二三四五六|'],
])('at most five characters: %s', (_, typed, previous, shaped) =>
  expect(edit(atMost(5), typed, previous)).toBe(shaped),
);
