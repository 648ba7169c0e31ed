import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { WebViewEvent } from '#platform/host/index.ts';
import { Broadcast } from '#runtime/broadcast.ts';
import type { LifecycleState } from '#runtime/lifecycle.ts';
import { AlipayPayment } from './alipay-payment.ts';

const sites = {
  paymentOrigin: 'https://qr.pay.test',
  webOrigin: 'https://pay.test',
  appHost: 'app',
  appPackage: 'test.pay',
};
const appLink = 'alipays://app/startapp?id=1';

const openLink = vi.fn<() => Promise<boolean>>();
const finish = vi.fn();
let appLifecycle: Broadcast<LifecycleState>;
let payment: AlipayPayment;

beforeEach(() => {
  vi.useFakeTimers();
  openLink.mockReset().mockResolvedValue(true);
  finish.mockReset();
  appLifecycle = new Broadcast();
  payment = new AlipayPayment(sites, finish, { invoke: openLink as never }, appLifecycle);
});
afterEach(() => {
  payment.dispose();
  vi.useRealTimers();
});

type Told<E> = E extends WebViewEvent ? Omit<E, 'id'> : never;
const send = async (event: Told<WebViewEvent>) => {
  payment.receive({ id: 'view', ...event } as WebViewEvent);
  await vi.advanceTimersByTimeAsync(0);
};
const leaveAndReturn = () => {
  appLifecycle.emit('paused');
  appLifecycle.emit('resumed');
};

test('the Alipay app is opened once, and coming back from it ends the page', async () => {
  leaveAndReturn();
  expect(finish).not.toHaveBeenCalled();
  await send({ type: 'blocked', url: appLink, mainFrame: true });
  await send({ type: 'blocked', url: appLink, mainFrame: true });
  expect(openLink).toHaveBeenCalledTimes(1);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(payment.state.errorText).toBeUndefined();
  leaveAndReturn();
  expect(finish).toHaveBeenCalledTimes(1);
});

test.each<[string | undefined, Told<WebViewEvent>]>([
  ['支付页面加载失败，请检查网络后重试', { type: 'failed' }],
  ['支付页面暂不可用，请稍后重试', { type: 'failed', status: 502 }],
  [
    '支付页面跳转异常，请返回订单查看支付结果',
    { type: 'blocked', url: 'https://evil.test/', mainFrame: true },
  ],
  [undefined, { type: 'blocked', url: 'https://evil.test/', mainFrame: false }],
])('says %s after %o', async (errorText, event) => {
  await send(event);
  expect(payment.state.errorText).toBe(errorText);
});

test('the time in another app doesn’t count as loading time', async () => {
  appLifecycle.emit('paused');
  await vi.advanceTimersByTimeAsync(60_000);
  appLifecycle.emit('resumed');
  await vi.advanceTimersByTimeAsync(29_000);
  expect(payment.state.errorText).toBeUndefined();
  await vi.advanceTimersByTimeAsync(1000);
  expect(payment.state.errorText).toBe('支付页面加载超时，请检查网络后重试');
});

test('a page that never loads, and an app that isn’t there, can be tried again', async () => {
  await vi.advanceTimersByTimeAsync(30_000);
  expect(payment.state.errorText).toBe('支付页面加载超时，请检查网络后重试');
  payment.retry();
  expect(payment.state).toMatchObject({ isLoading: true, errorText: undefined, attempt: 2 });
  openLink.mockResolvedValue(false);
  await send({ type: 'blocked', url: appLink, mainFrame: true });
  expect(payment.state.errorText).toBe('无法打开支付宝，请确认已安装支付宝后重试');
  leaveAndReturn();
  expect(finish).not.toHaveBeenCalled();
  payment.retry();
  await send({ type: 'loaded' });
  await vi.advanceTimersByTimeAsync(60_000);
  expect(payment.state).toMatchObject({ isLoading: false, errorText: undefined });
});
