/*
 * Drives the friend-pay controller with fake timers and a mocked invitation read, and judges it by
 * how many reads were made and what its state holds. A fresh controller and a default PENDING
 * answer come before each test; a test then swaps the answer, moves the clock and counts again.
 * Advancing by 0 ms lets pending promises settle without reaching a later retry.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { CustomerFriendPayInvite } from '#api/customer-orders-models.ts';
import { pendingAnswer } from '#runtime/async/testing/pending-answer.ts';
import { CustomerFriendPayController } from './customer-friend-pay-controller.ts';

/**
 * Expiry is 60 s after the faked now at the moment of the call, so an invitation read later also
 * expires later.
 */
const invite = (status: string) =>
  ({ status, amountCents: 100, expiresAt: new Date(Date.now() + 60_000) }) as CustomerFriendPayInvite;

const friendPayInvite = vi.fn<() => Promise<CustomerFriendPayInvite>>();
/**
 * The controller gets a closure over this variable, so a test can turn it off after construction.
 */
let isActive = true;
let friendPay: CustomerFriendPayController;

beforeEach(() => {
  vi.useFakeTimers();
  isActive = true;
  friendPayInvite.mockReset().mockImplementation(async () => invite('PENDING'));
  friendPay = new CustomerFriendPayController({ friendPayInvite }, 'order', () => isActive);
});
// Disposing must clear a retry that is still planned. The count is taken before real timers
// return, as it concerns the fake ones.
afterEach(() => {
  friendPay.dispose();
  expect(vi.getTimerCount()).toBe(0);
  vi.useRealTimers();
});

test('quiet reads are tried again after 2, 4, 8 and 16 s, and show no error', async () => {
  await friendPay.load();
  friendPayInvite.mockReset().mockRejectedValue('offline');
  friendPay.refreshInBackground();
  const reads = [];
  // The first read starts at once, and each failure doubles the wait: 2000 * 2 ** failures. After
  // the fifth read failures is already 4, so no timer is set and the last 60 s add nothing.
  for (const seconds of [0, 2, 4, 8, 16, 60]) {
    await vi.advanceTimersByTimeAsync(seconds * 1000);
    reads.push(friendPayInvite.mock.calls.length);
  }
  expect(reads).toEqual([1, 2, 3, 4, 5, 5]);
  expect(friendPay.state).toMatchObject({ failures: 4, invite: { status: 'PENDING' } });
  expect(friendPay.state.error).toBeUndefined();
  friendPayInvite.mockImplementation(async () => invite('PENDING'));
  await friendPay.load();
  expect(friendPay.state.failures).toBe(0);
});

test('news during a read is read right after it', async () => {
  const first = pendingAnswer<CustomerFriendPayInvite>();
  friendPayInvite.mockReturnValueOnce(first.promise);
  const loading = friendPay.load();
  // Both calls find isLoading set and only mark that another read is due. The mark is a flag, not
  // a count, so two calls lead to one extra read.
  friendPay.refreshInBackground();
  friendPay.refreshInBackground();
  first.resolve(invite('PENDING'));
  await loading;
  await vi.advanceTimersByTimeAsync(0);
  expect(friendPayInvite).toHaveBeenCalledTimes(2);
});

test('a payment being confirmed is followed while somebody looks; a paid order is left alone', async () => {
  friendPayInvite.mockImplementation(async () => invite('CONFIRMING'));
  await friendPay.load();
  // One read by load, then one at 10 s and one at 20 s. The timer due at 30 s finds isActive false
  // and isn't set again.
  await vi.advanceTimersByTimeAsync(20_000);
  expect(friendPayInvite).toHaveBeenCalledTimes(3);
  isActive = false;
  await vi.advanceTimersByTimeAsync(60_000);
  expect(friendPayInvite).toHaveBeenCalledTimes(3);
  friendPayInvite.mockImplementation(async () => invite('PAID'));
  // Only the timer asks isActive, so this direct call does read. It brings PAID, which makes
  // canRefresh false and the next call idle.
  friendPay.refreshInBackground();
  await vi.advanceTimersByTimeAsync(0);
  friendPay.refreshInBackground();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(friendPayInvite).toHaveBeenCalledTimes(4);
});

test('the end of the time to pay is read once', async () => {
  await friendPay.load();
  // At 59 s the invitation is still payable, at 61 s the read starts, and at 62 and 63 s the
  // expiry counts as read. The loop awaits nothing, so no answer can clear that mark in between.
  for (const seconds of [59, 61, 62, 63]) friendPay.tick(new Date(Date.now() + seconds * 1000));
  await vi.advanceTimersByTimeAsync(0);
  expect(friendPayInvite).toHaveBeenCalledTimes(2);
});

test('a read that the customer waits for shows why it failed', async () => {
  friendPayInvite.mockRejectedValueOnce('offline');
  expect(await friendPay.load()).toBeUndefined();
  expect(friendPay.state.error).toBe('offline');
  await friendPay.load();
  expect(friendPay.state.error).toBeUndefined();
});
