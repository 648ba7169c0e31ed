/*
 * Plays WeChat, the app's lifecycle and the backend around the payment coordinator, under fake
 * timers. Two broadcasts let a test decide when WeChat calls back or the app is paused and
 * resumed, and query decides what the backend knows. Tests start a payment, let the launch go
 * through, bring the customer back and then compare the resulting state or error code. Advancing
 * by 0 ms before a callback matters: the coordinator subscribes only after asking whether WeChat
 * is installed, and an earlier event would reach nobody.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ApiConnectionException, ApiException, OperationTimeoutException } from '#api/client/errors.ts';
import type { CustomerOrderCheckoutModel } from '#api/customer-orders-models.ts';
import type { WechatOpenSdkEvent } from '#core/wechat/wechat-open-sdk-event.ts';
import { Broadcast } from '#runtime/broadcast.ts';
import type { LifecycleState } from '#runtime/lifecycle.ts';
import { CustomerPaymentLaunchCoordinator } from './customer-payment-launch-coordinator.ts';

const target = { type: 'WECHAT_MINI_PROGRAM', userName: 'gh_1', path: 'pay/1', environment: 'TEST' };
/**
 * The changes are spread last and not merged deeply, so a payment given there replaces the whole
 * default one, target included.
 */
const checkout = (paymentStatus: string, changes = {}) =>
  ({
    id: 'order',
    status: 'PENDING_PAYMENT',
    payment: { status: paymentStatus, launchTarget: target },
    ...changes,
  }) as CustomerOrderCheckoutModel;

let callbacks: Broadcast<WechatOpenSdkEvent>;
let appLifecycle: Broadcast<LifecycleState>;
const launchMiniProgram = vi.fn(async () => ({ accepted: true }));
const query = vi.fn<() => Promise<CustomerOrderCheckoutModel>>();

beforeEach(() => {
  vi.useFakeTimers();
  callbacks = new Broadcast();
  appLifecycle = new Broadcast();
  // Resetting drops answers a test has queued or set. The launch mock is only cleared, which keeps
  // its accepting implementation.
  query.mockReset().mockResolvedValue(checkout('PROCESSING'));
  launchMiniProgram.mockClear();
});
afterEach(() => vi.useRealTimers());

/** Begins to pay; the answer is how it ended, or the code of the failure. */
function pay(order = checkout('CREATED')) {
  const coordinator = new CustomerPaymentLaunchCoordinator(
    { isWechatInstalled: async () => true, launchMiniProgram, events: (hear) => callbacks.listen(hear) },
    appLifecycle,
  );
  // Both outcomes are handled in one then, attached at once, so a failure during a timer advance
  // isn't reported as an unhandled rejection.
  return coordinator.launchAndConfirm(order, query).then(
    ({ state }) => state,
    ({ code }) => code,
  );
}

/**
 * An errorCode of 0 is no complaint. secondsAgo moves receivedAt back, to imitate a callback left
 * over from an earlier launch.
 */
const callback = (errorCode: number, secondsAgo = 0): WechatOpenSdkEvent => ({
  type: 'MINI_PROGRAM_RESPONSE',
  isMiniProgramReturn: true,
  errorCode,
  receivedAt: new Date(Date.now() - secondsAgo * 1000),
  appParameter: { raw: '', values: new Map() },
});

test('what the backend knows counts more than what WeChat said', async () => {
  const outcome = pay();
  await vi.advanceTimersByTimeAsync(0);
  // Set before the callback, because the first question follows it without a pause. SUCCEEDED then
  // ends the matter, and the cancellation from code -2 is dropped.
  query.mockResolvedValue(checkout('SUCCEEDED'));
  callbacks.emit(callback(-2));
  expect(await outcome).toBe('succeeded');
  expect(launchMiniProgram).toHaveBeenCalledWith({ userName: 'gh_1', path: 'pay/1', environment: 'test' });
});

test('WeChat’s complaint is told once three questions brought nothing', async () => {
  const outcome = pay();
  await vi.advanceTimersByTimeAsync(0);
  // Received 3 s before the launch, beyond the tolerance of 2 s, so it is ignored. The next one, 1
  // s old, is accepted. Had the first counted, the outcome would be processing, without a
  // complaint.
  callbacks.emit(callback(0, 3));
  expect(query).not.toHaveBeenCalled();
  callbacks.emit(callback(-2, 1));
  // The questions come 0, 2 and 5 s after the return, so 5000 ms covers all three.
  await vi.advanceTimersByTimeAsync(5000);
  expect(await outcome).toBe('WECHAT_PAYMENT_CANCELLED');
  expect(query).toHaveBeenCalledTimes(3);
});

test('a customer who comes back after a long while is asked for nothing', async () => {
  const outcome = pay();
  await vi.advanceTimersByTimeAsync(100);
  // Leaving the app before 10 s have passed keeps the launch timeout from firing, and 300 s stay
  // below the 600 s after which waiting ends. Resuming counts as a return only because of this
  // pause.
  appLifecycle.emit('paused');
  await vi.advanceTimersByTimeAsync(300_000);
  expect(query).not.toHaveBeenCalled();
  appLifecycle.emit('resumed');
  await vi.advanceTimersByTimeAsync(5000);
  expect(await outcome).toBe('processing');
  // Whichever way the visit ends, its subscriptions and both of its timers must be gone.
  expect([callbacks.hasListeners, appLifecycle.hasListeners, vi.getTimerCount()]).toEqual([false, false, 0]);
});

test('a payment that came through isn’t called failed because the phone has no connection yet', async () => {
  // The two failures use up the questions at 0 and 2 s, and the third, at 5 s, brings the success.
  query
    .mockRejectedValueOnce(new ApiConnectionException())
    .mockRejectedValueOnce(new OperationTimeoutException(8_000))
    .mockResolvedValue(checkout('SUCCEEDED'));
  const outcome = pay();
  await vi.advanceTimersByTimeAsync(0);
  callbacks.emit(callback(0));
  await vi.advanceTimersByTimeAsync(5000);
  expect(await outcome).toBe('succeeded');
  const tooMany = new ApiException(429, {
    code: 'TOO_MANY_REQUESTS',
    message: '请求过于频繁',
    requestId: '',
  });
  // Here no question gets an answer. The refusal with 429 doesn't end the asking either, and as
  // WeChat had no complaint the result stays processing.
  query.mockRejectedValueOnce(tooMany).mockRejectedValue(new ApiConnectionException());
  const other = pay();
  await vi.advanceTimersByTimeAsync(0);
  callbacks.emit(callback(0));
  await vi.advanceTimersByTimeAsync(5000);
  expect(await other).toBe('processing');
});

test('WeChat that never opens is given up after 10 s', async () => {
  const outcome = pay();
  // The timeout at 10 s ends only the wait for WeChat. It is handed on like a complaint from
  // WeChat, and the backend is still asked three times, so the failure surfaces at 15 s.
  await vi.advanceTimersByTimeAsync(15_000);
  expect(await outcome).toBe('WECHAT_MINI_PROGRAM_LAUNCH_TIMEOUT');
});

test('nothing opens without a target, or when WeChat refuses', async () => {
  const other = { payment: { status: 'CREATED', launchTarget: { ...target, type: 'QR' } } };
  expect(await pay(checkout('CREATED', other))).toBe('PAYMENT_LAUNCH_TARGET_MISSING');
  expect(launchMiniProgram).not.toHaveBeenCalled();
  // A refusal rejects the visit itself, so it surfaces without any question to the backend and no
  // clock has to move.
  launchMiniProgram.mockResolvedValueOnce({ accepted: false });
  expect(await pay()).toBe('WECHAT_MINI_PROGRAM_LAUNCH_REJECTED');
});

test('another order’s answer is never taken for this one’s', async () => {
  // The id is compared before the state is looked at, so even a success is refused when it belongs
  // to another order.
  query.mockResolvedValue(checkout('SUCCEEDED', { id: 'other' }));
  const outcome = pay();
  await vi.advanceTimersByTimeAsync(0);
  callbacks.emit(callback(0));
  expect(await outcome).toBe('PAYMENT_ORDER_MISMATCH');
});
