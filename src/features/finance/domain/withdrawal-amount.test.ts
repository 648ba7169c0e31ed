import { expect, test } from 'vitest';
import { parseWithdrawalAmountCents, validateWithdrawalAmount } from './withdrawal-amount.ts';

const amounts: readonly (readonly [text: string, cents: number | undefined])[] = [
  [' 20 ', 2000],
  ['1.', 100],
  ['1.5', 150],
  ['012.30', 1230],
  ['1000000', 100_000_000],
  ['.5', undefined],
  ['-5', undefined],
  ['1,000', undefined],
  ['12.345', undefined],
  ['１２', undefined],
  ['', undefined],
  ['1000000.01', undefined],
  ['9999999', undefined],
];

test.each(amounts)('reads %j as %s cents', (text, cents) => {
  expect(parseWithdrawalAmountCents(text)).toBe(cents);
});

test.each([
  ['5.00', { amountCents: 500 }],
  ['5.01', { message: '申请金额超过可提现余额' }],
  ['0.99', { message: '提现金额不能低于 1.00 元' }],
  ['五元', { message: '请输入有效金额，最多两位小数且不超过100万元' }],
])('of 5 yuan, %s can be withdrawn or not', (text, verdict) => {
  expect(validateWithdrawalAmount(text, 500)).toEqual(verdict);
});
