import { afterEach, beforeEach, expect, test } from 'vitest';
import { AuthApi, type SignInClient } from '#api/auth-api.ts';
import { ApiClient } from '#api/client/api-client.ts';
import { builtPages } from '../pages.ts';
import { people, smsCode } from '../people.ts';
import { type Demo, startDemo } from '../start-demo.ts';
import { demoPassword } from './sessions.ts';

const phone = people[3].phone;
const device: SignInClient = { deviceId: 'test' };

let demo: Demo;
let auth: AuthApi;
beforeEach(async () => {
  demo = await startDemo({ pages: builtPages('dist') });
  auth = new AuthApi(new ApiClient({ readVersion: async () => undefined }), `${demo.url}/api/v1`);
});
afterEach(() => demo.close());

test('a new password replaces the old one and ends the sign-in', async () => {
  const { accessToken } = await auth.loginWithPassword(phone, demoPassword, device);
  await auth.sendPasswordChangeCode(accessToken, 'PHONE');
  await auth.changePassword(accessToken, 'PHONE', smsCode, 'another password');
  await expect(auth.accountCancellationEligibility(accessToken)).rejects.toThrow('登录状态已过期');
  await expect(auth.loginWithPassword(phone, demoPassword, device)).rejects.toThrow('密码错误');
  await auth.loginWithPassword(phone, 'another password', device);
});

test('a cancellation waits for its date, and signing in takes it back', async () => {
  const { accessToken } = await auth.loginWithPassword(phone, demoPassword, device);
  await auth.requestAccountCancellation(accessToken, 'receipt');
  expect(await auth.accountCancellationStatus('receipt')).toMatchObject({ status: 'PENDING' });
  const again = await auth.loginWithPassword(phone, demoPassword, device);
  expect(again.cancellationRevoked).toBe(true);
  await expect(auth.accountCancellationStatus('receipt')).rejects.toMatchObject({
    error: { code: 'ACCOUNT_CANCELLATION_RECEIPT_NOT_FOUND' },
  });
});
