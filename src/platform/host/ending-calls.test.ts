/*
 * Checks on a fake clock when calls through `withEndingCalls` give up on a host that stays silent.
 * The tests start calls, move the clock and compare `ended`, which shows both which calls have
 * timed out and in what order. Lifecycle events sent through `become` stop and restart the time
 * that a person has.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { LifecycleState } from './contract.ts';
import { withEndingCalls } from './ending-calls.ts';
import type { Host } from './host.ts';

const platform = 'cn.kestrafe.customer/platform';
const timeout = { name: 'HostError', code: 'TIMEOUT' };

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** A host that never answers. `become` is what the person sees; `ended` has the calls that are over. */
function silentHost({ isBrowser = false } = {}) {
  let become: (lifecycle: LifecycleState) => void = () => {};
  const silent = {
    invoke: () => new Promise(() => {}),
    events: (_: string, listener: (event: { lifecycle: LifecycleState }) => void) => {
      become = (lifecycle) => listener({ lifecycle });
    },
  } as unknown as Host;
  // This has to come before the return: wrapping subscribes to the surroundings at once, which
  // replaces the empty `become` with the one that the tests receive.
  const host = withEndingCalls(silent, { isBrowser });
  const ended: string[] = [];
  const call = (name: string, answer: Promise<unknown>) =>
    answer.catch((error) => {
      // A failure of another kind throws here, so its name never reaches `ended`.
      expect(error).toMatchObject(timeout);
      ended.push(name);
    });
  return { host, become, ended, call };
}

test('a call ends after some seconds, and one that may take long has its time', async () => {
  const { host, ended, call } = silentHost();
  const bytes = new Uint8Array();
  void call('badge', host.invoke('cn.kestrafe.customer/getui_push', 'resetBadge'));
  void call(
    'photo',
    host.invoke('cn.kestrafe.customer/image_encoder', 'encodeJpeg', {
      bytes,
      maximumDimension: 2048,
      quality: 88,
      purpose: 'general',
    }),
  );
  // A request's own limit gets 1,000 ms on top: 12,000 becomes 13,000, so `page` is still open at
  // 8,000 + 4,999 and ends one millisecond later.
  const request = { url: 'https://pay.test/', timeoutMillis: 12_000, maximumBytes: 1 };
  void call('page', host.invoke(platform, 'fetchForeign', request));
  await vi.advanceTimersByTimeAsync(8_000);
  expect(ended).toEqual(['badge']);
  await vi.advanceTimersByTimeAsync(4_999);
  expect(ended).toEqual(['badge']);
  await vi.advanceTimersByTimeAsync(1);
  expect(ended).toEqual(['badge', 'page']);
  await vi.advanceTimersByTimeAsync(47_000);
  expect(ended).toEqual(['badge', 'page', 'photo']);
});

test('a person may think for as long as they like, but not while they look at the app', async () => {
  const { host, become, ended, call } = silentHost();
  void call('question', host.invoke(platform, 'requestPermission', { permission: 'camera' }));
  await vi.advanceTimersByTimeAsync(1_000);
  // Leaving drops the 1,000 ms already counted. The first `resumed` starts from zero and the
  // repeated one changes nothing, so the call ends at 10,000 + 4,999 + 1 = 15,000 ms after the
  // return.
  become('inactive');
  await vi.advanceTimersByTimeAsync(300_000);
  become('resumed');
  await vi.advanceTimersByTimeAsync(10_000);
  // The keyboard has opened: the same event, and nothing new to see.
  become('resumed');
  await vi.advanceTimersByTimeAsync(4_999);
  expect(ended).toEqual([]);
  await vi.advanceTimersByTimeAsync(1);
  expect(ended).toEqual(['question']);
});

test('a browser doesn’t tell whether its question is still open', async () => {
  const { host, ended, call } = silentHost({ isBrowser: true });
  void call('question', host.invoke(platform, 'requestPermission', { permission: 'camera' }));
  // With `isBrowser`, no timer is started for a call that waits for a person.
  await vi.advanceTimersByTimeAsync(600_000);
  expect(ended).toEqual([]);
});
