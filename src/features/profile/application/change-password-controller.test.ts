import { expect, test } from 'vitest';
import { newPasswordError } from './change-password-controller.ts';

test.each([
  ['abc4567', '密码长度应为 8 至 64 位'],
  [`a1${'x'.repeat(63)}`, '密码长度应为 8 至 64 位'],
  ['abcdefgh', '密码需同时包含字母和数字'],
  ['12345678', '密码需同时包含字母和数字'],
  ['abcd 1234', '密码不能包含空格'],
  ['abcd　1234', '密码不能包含空格'],
  ['abcd1234', undefined],
  [`a1${'x'.repeat(62)}`, undefined],
])('the password "%s": %s', (password, message) => {
  expect(newPasswordError(password)).toBe(message);
});
