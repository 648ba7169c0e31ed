import { afterEach, beforeEach, expect, test } from 'vitest';
import { AuthApi, type SignInClient } from '#api/auth-api.ts';
import { ApiClient } from '#api/client/api-client.ts';
import { builtPages } from '../pages.ts';
import { people, smsCode } from '../people.ts';
import { type Demo, startDemo } from '../start-demo.ts';
import { demoPassword, sessions } from './sessions.ts';

const phone = people[2].phone;
const device: SignInClient = { deviceId: 'test' };
const client = new ApiClient({ readVersion: async () => undefined });

let demo: Demo;
let auth: AuthApi;
beforeEach(async () => {
  demo = await startDemo({ pages: builtPages('dist') });
  auth = new AuthApi(client, `${demo.url}/api/v1`);
});
afterEach(() => demo.close());

test('a person comes in by code, by password, by SIM card and by WeChat', async () => {
  await auth.sendPhoneCode(phone);
  const byCode = await auth.loginWithPhone(phone, smsCode, device);
  const byPassword = await auth.loginWithPassword(phone, demoPassword, device);
  expect(byPassword.account).toEqual(byCode.account);
  const bySim = await auth.loginWithCarrierToken('browser-carrier-token', device);

  const first = await auth.loginWithWechat('someone', device);
  if (first.status !== 'PHONE_BIND_REQUIRED') throw new Error('Nobody asked for a phone');
  const bound = await auth.bindWechatCarrierPhone(first.bindingTicket, 'browser-carrier-token', device);
  expect(bound.account).toEqual(bySim.account);
  const again = await auth.loginWithWechat('someone', device);
  expect(again).toMatchObject({ status: 'AUTHENTICATED', session: { account: bySim.account } });
  await expect(auth.continueWechatLogin(first.bindingTicket, device)).rejects.toThrow('绑定已过期');
});

test('a code is good once and for five minutes', async () => {
  await expect(auth.loginWithPhone(phone, smsCode, device)).rejects.toThrow('验证码已过期');
  await auth.sendPhoneCode(phone);
  await expect(auth.loginWithPhone(phone, '000000', device)).rejects.toThrow('验证码错误');
  demo.control.passTime(300_000);
  await expect(auth.loginWithPhone(phone, smsCode, device)).rejects.toThrow('验证码已过期');
});

test('a refresh token works once, and a repeated request gets its answer again', async () => {
  const { refreshToken } = await auth.loginWithPassword(phone, demoPassword, device);
  const granted = await auth.refresh(refreshToken, 'request-1');
  expect(await auth.refresh(refreshToken, 'request-1')).toEqual(granted);
  await expect(auth.refresh(refreshToken, 'request-2')).rejects.toMatchObject({
    error: { code: 'REFRESH_TOKEN_INVALID' },
  });

  await expect(auth.accountCancellationEligibility(granted.accessToken)).resolves.toBeDefined();
  demo.use(sessions).actions.setTokenLifetime(60);
  const short = await auth.refresh(granted.refreshToken, 'request-3');
  demo.control.passTime(60_000);
  await expect(auth.accountCancellationEligibility(short.accessToken)).rejects.toMatchObject({
    error: { code: 'ACCESS_TOKEN_INVALID' },
  });
  await auth.logout(short.accessToken);
  await expect(auth.refresh(short.refreshToken, 'request-4')).rejects.toThrow('登录状态已失效');
});
