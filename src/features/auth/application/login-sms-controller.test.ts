import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ApiConnectionException } from '#api/client/errors.ts';
import { Container, override } from '#runtime/providers/index.ts';
import { type AuthRepository, authRepositoryProvider } from '../domain/auth-repository.ts';
import { authProvider } from './auth-controller.ts';
import { loginSmsProvider } from './login-sms-controller.ts';

const sendCode = vi.fn<AuthRepository['sendCode']>();
let container: Container;

beforeEach(() => {
  vi.useFakeTimers();
  sendCode.mockReset().mockResolvedValue({ resendAfter: 60 });
  const repository = { sendCode, restoreSession: async () => undefined } as unknown as AuthRepository;
  container = new Container([override(authRepositoryProvider, repository)]);
  container.listen(loginSmsProvider, () => {});
});
afterEach(() => {
  container.dispose();
  vi.useRealTimers();
});

test('another code may be sent when the countdown has ended', async () => {
  const sms = container.notifier(loginSmsProvider);
  expect(await sms.sendCode('13800138000')).toEqual({ resendAfter: 60 });
  expect(sms.state).toBe(60);
  expect(await sms.sendCode('13800138000')).toBeUndefined();
  await vi.advanceTimersByTimeAsync(1_000);
  expect(sms.state).toBe(59);
  sms.resumeCountdown(30);
  expect(sms.state).toBe(59);
  sms.resumeCountdown(90);
  await vi.advanceTimersByTimeAsync(89_000);
  expect(sms.state).toBe(1);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(sms.state).toBe(0);
  expect(vi.getTimerCount()).toBe(0);
  expect(await sms.sendCode('13800138000')).toBeDefined();
  expect(sendCode).toHaveBeenCalledTimes(2);
});

test('a code that was not sent starts no countdown', async () => {
  sendCode.mockRejectedValue(new ApiConnectionException());
  const sms = container.notifier(loginSmsProvider);
  expect(await sms.sendCode('13800138000')).toBeUndefined();
  expect(sms.state).toBe(0);
  expect(container.notifier(authProvider).takeError()).toMatchObject({ code: 'NETWORK_ERROR' });
});
