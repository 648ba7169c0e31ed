/*
 * Pins down how typed phone, identity, credit code and card numbers are cleaned and judged, with
 * inputs that each break one rule.
 */
import { expect, test } from 'vitest';
import {
  isChineseMainlandMobileNumber,
  isValidChineseIdentityNumber,
  isValidChineseMainlandPhone,
  isValidUnifiedSocialCreditCode,
  normalizeBankCardNumber,
  normalizeChineseMainlandPhone,
} from './number-rules.ts';

// A leading 86 is dropped only from more than eleven digits, so `86138001380` keeps it and then
// fails the mobile pattern.
test.each([
  ['+86 138-0013-8000', '13800138000', true],
  ['8613800138000', '13800138000', true],
  ['86138001380', '86138001380', false],
  ['12800138000', '12800138000', false],
  ['138001380001', '138001380001', false],
])('phone number %s', (typed, normalized, isValid) => {
  expect(normalizeChineseMainlandPhone(typed)).toBe(normalized);
  expect(isValidChineseMainlandPhone(typed)).toBe(isValid);
});

test('a mobile number is checked as it stands', () => {
  expect(isChineseMainlandMobileNumber('13800138000')).toBe(true);
  expect(isChineseMainlandMobileNumber('138 0013 8000')).toBe(false);
});

// The check characters of the two impossible dates are right: for 2001-02-29 the weighted sum is
// 135, 135 % 11 is 3, and that gives `9`. So only the date check can refuse them.
test.each([
  ['11010519491231002X', true],
  [' 110105 19491231 002x ', true],
  ['110105194912310021', false],
  ['110105200002290021', true],
  ['110105200102290029', false],
  ['110105194913310021', false],
])('identity number %s', (typed, isValid) => {
  expect(isValidChineseIdentityNumber(typed)).toBe(isValid);
});

test('a credit code has no letters that look like digits', () => {
  expect(isValidUnifiedSocialCreditCode('91350100m000100y43')).toBe(true);
  expect(isValidUnifiedSocialCreditCode('9135O100M000100Y43')).toBe(false);
});

test('a card number loses its gaps', () => {
  expect(normalizeBankCardNumber('6222 0212\t3456 7890')).toBe('6222021234567890');
});
