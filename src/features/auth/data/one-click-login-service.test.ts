import { beforeEach, expect, test } from 'vitest';
import { type Host, HostError, HostMethodMissing } from '#platform/host/index.ts';
import {
  MethodChannelOneClickLoginService,
  OneClickLoginException,
  OneClickLoginSwitchRequested,
} from './one-click-login-service.ts';

let answers: Record<string, unknown> = {};
const calls: string[] = [];
const service = new MethodChannelOneClickLoginService({
  invoke: async (_channel: string, method: string) => {
    calls.push(method);
    const answer = answers[method] ?? null;
    if (answer instanceof Error) throw answer;
    return answer;
  },
} as unknown as Host);

beforeEach(() => {
  answers = { getLoginToken: 'token-1', isAvailable: true };
  calls.length = 0;
});

test('the token comes even when its screen could not be prepared', async () => {
  answers.prefetch = new HostError('600002');
  expect(await service.getLoginToken()).toBe('token-1');
  expect(calls).toEqual(['initialize', 'prefetch', 'getLoginToken']);

  answers.prefetch = new HostError('CONFIG_MISSING');
  await expect(service.getLoginToken()).rejects.toMatchObject({ code: 'CONFIG_MISSING' });
});

test('turning back is no failure, and another number has its own signal', async () => {
  answers.getLoginToken = new HostError('CANCELLED');
  expect(await service.getLoginToken()).toBeUndefined();
  answers.getLoginToken = new HostError('SWITCH_PHONE');
  await expect(service.getLoginToken()).rejects.toThrow(OneClickLoginSwitchRequested);
});

test.each([
  ['600011', '请检查 SIM 卡和移动数据。\n如使用 VPN/代理，请关闭后重试。'],
  ['constructor', '本机号码认证暂不可用，请稍后重试或使用其他登录方式'],
])('the code %s has a text for people', async (code, message) => {
  answers.getLoginToken = new HostError(code, 'raw');
  await expect(service.getLoginToken()).rejects.toEqual(new OneClickLoginException(message, code));
});

test('a host without the carrier can not do it', async () => {
  expect(await service.isAvailable()).toBe(true);
  answers.initialize = new HostMethodMissing('one_click_login', 'initialize');
  expect(await service.isAvailable()).toBe(false);
  await expect(service.getLoginToken()).rejects.toThrow('当前安装包未集成本机号码认证 SDK');
});
