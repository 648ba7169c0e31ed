import { expect, test, vi } from 'vitest';
import { accountProfileRepositoryProvider } from '#api/endpoints.ts';
import { Container, notifier, override } from '#runtime/providers/index.ts';
import { type BindingKind, VerificationBindingController } from './verification-binding-controller.ts';

function open(kind: BindingKind, repository: object) {
  const container = new Container([override(accountProfileRepositoryProvider, repository as never)]);
  const provider = notifier('binding', () => new VerificationBindingController(kind));
  container.listen(provider, () => {});
  return container.notifier(provider);
}

test('a code is good for the address that it was sent to, and another one takes its time', async () => {
  vi.useFakeTimers();
  const sendEmailCode = vi.fn(async () => 60);
  const bindEmail = vi.fn(async () => ({}));
  const binding = open('email', { sendEmailCode, bindEmail });
  expect(await binding.send('a@b.cn')).toBe(true);
  expect(await binding.send('a@b.cn')).toBe(false);
  expect(await binding.submit('c@b.cn', '246810')).toBeUndefined();
  expect(binding.state.error).toBe('请先获取该邮箱的验证码');
  expect(await binding.submit('a@b.cn', '246810')).toBe('bound');

  vi.advanceTimersByTime(60_000);
  expect(binding.state.seconds).toBe(0);
  expect(await binding.send('a@b.cn')).toBe(true);
  expect(sendEmailCode).toHaveBeenCalledTimes(2);
  expect(bindEmail).toHaveBeenCalledExactlyOnceWith('a@b.cn', '246810');
  vi.useRealTimers();
});

test.each([
  ['email', 'a@b', '请输入有效的邮箱地址'],
  ['email', `${'a'.repeat(250)}@b.cn`, '请输入有效的邮箱地址'],
  ['firstPhone', '12800000001', '请输入正确的中国大陆手机号'],
  ['firstPhone', '1380000001', '请输入正确的中国大陆手机号'],
] as const)('no code goes to the %s %s', async (kind, target, message) => {
  const binding = open(kind, {});
  expect(await binding.send(target)).toBe(false);
  expect(binding.state.error).toBe(message);
});
