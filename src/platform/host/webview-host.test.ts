/*
 * Runs a `WebViewHost` against a simulated native side and checks the JSON messages that pass
 * between them. What the host posts is parsed into `sent`, and `reply` hands text to the global
 * `corvaneReceive`, as the native side would. Calls go both ways, and an answer carries the id of
 * its call, so the tests rely on predictable numbering from the mocked `Math.random`.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { WebViewHost } from './webview-host.ts';

const push = 'cn.kestrafe.customer/getui_push';

/** Lets the calls be numbered from 1. */
beforeEach(() => void vi.spyOn(Math, 'random').mockReturnValue(0));
afterEach(() => {
  vi.restoreAllMocks();
  // The receiver is global and would otherwise outlive its test, along with the host behind it.
  Reflect.deleteProperty(globalThis, 'corvaneReceive');
});

/** The native side, as somebody would write it after reading the bridge's description. */
function startNative() {
  const sent: Record<string, unknown>[] = [];
  const host = new WebViewHost({ postMessage: (text) => sent.push(JSON.parse(text)) });
  // The global is looked up at each reply, so after a second `startNative` a message goes to
  // whichever receiver is installed by then.
  const reply = (message: object) =>
    (globalThis as unknown as { corvaneReceive(text: string): void }).corvaneReceive(JSON.stringify(message));
  return { host, sent, reply };
}

test('calls are answered by id, in any order', async () => {
  const { host, sent, reply } = startNative();
  const configured = host.invoke(push, 'isConfigured');
  const token = host.invoke(push, 'initialize');
  const badge = host.invoke(push, 'setBadge', { count: 3 });
  expect(sent).toEqual([
    { type: 'ready' },
    { type: 'call', id: 1, channel: push, method: 'isConfigured', args: [] },
    { type: 'call', id: 2, channel: push, method: 'initialize', args: [] },
    { type: 'call', id: 3, channel: push, method: 'setBadge', args: [{ count: 3 }] },
  ]);
  // The replies come in the reverse order of the calls, so matching them by position would settle
  // the wrong promises.
  reply({ type: 'missing', id: 3 });
  reply({ type: 'error', id: 2, code: 'NO_SDK', message: 'Not built in' });
  reply({ type: 'answer', id: 1, value: true });
  expect(await configured).toBe(true);
  await expect(token).rejects.toMatchObject({ name: 'HostError', code: 'NO_SDK', message: 'Not built in' });
  await expect(badge).rejects.toMatchObject({ name: 'HostMethodMissing' });
});

test('an answer to a page that was loaded again is not taken for one to the next page', async () => {
  const old = startNative();
  void old.host.invoke(push, 'resetBadge');
  // Another random value gives the second page other ids than the first, whose call had id 1.
  vi.mocked(Math.random).mockReturnValue(0.5);
  const { host, sent, reply } = startNative();
  const token = host.invoke(push, 'initialize');
  // The stale answer comes first: if the ids were equal, `token` would resolve to null instead of
  // 'token'.
  reply({ type: 'answer', id: old.sent.at(-1)?.id, value: null });
  reply({ type: 'answer', id: sent.at(-1)?.id, value: 'token' });
  expect(await token).toBe('token');
});

test('bytes survive the way there and back', async () => {
  const { host, sent, reply } = startNative();
  // The values run through 0 to 255 128 times and then on to 231, so every possible byte is
  // covered.
  const bytes = Uint8Array.from({ length: 33_000 }, (_, index) => index % 256);
  const channel = 'cn.kestrafe.corvane/wechat_open_sdk/methods';
  void host.invoke(channel, 'shareImage', { imageData: bytes, scene: 'SESSION' });
  const encoded = host.invoke('cn.kestrafe.customer/image_encoder', 'encodeJpeg', {
    bytes,
    maximumDimension: 1280,
    quality: 80,
    purpose: 'general',
  });
  // Takes the bytes as the host encoded them for call 1 and returns them as the answer to call 2.
  // The test thus needs no knowledge of the encoding, only that it can be reversed.
  const [args] = sent.flatMap((message) =>
    message.id === 1 ? (message.args as { imageData: unknown }[]) : [],
  );
  reply({ type: 'answer', id: 2, value: args?.imageData });
  expect(await encoded).toEqual(bytes);
});

test('the host is answered too, without a word of what failed inside', async () => {
  const { host, sent, reply } = startNative();
  const call = (id: number, method: string) =>
    reply({ type: 'call', id, channel: push, method, args: ['value'] });
  const stop = host.handle(push, 'deviceTokenAvailable', () => {
    throw new Error('The session secret');
  });
  host.handle(push, 'notificationOpened', async () => undefined);
  call(1, 'deviceTokenAvailable');
  call(2, 'notificationOpened');
  call(3, 'notificationReceived');
  // Four messages are `ready` and the three replies. Waiting for them before `stop` keeps the
  // handler in place until call 1 has been answered.
  await vi.waitFor(() => expect(sent).toHaveLength(4));
  stop();
  call(4, 'deviceTokenAvailable');
  await vi.waitFor(() => expect(sent).toHaveLength(5));
  // Replies may finish in any order, hence the sorting by id; `slice` drops `ready`, which has
  // none. The thrown text must not appear in reply 1, and the handler's undefined arrives as null
  // in reply 2.
  expect(sent.slice(1).sort((a, b) => Number(a.id) - Number(b.id))).toEqual([
    { type: 'error', id: 1, code: 'APP_ERROR', message: '' },
    { type: 'answer', id: 2, value: null },
    { type: 'missing', id: 3 },
    { type: 'missing', id: 4 },
  ]);
});

test('a notification that is tapped while the app starts waits for whoever opens it', async () => {
  const { host, sent, reply } = startNative();
  reply({ type: 'call', id: 1, channel: push, method: 'notificationOpened', args: [{ orderId: 'o1' }] });
  // The native side gets its answer although no handler exists yet; only the arguments are kept.
  await vi.waitFor(() => expect(sent.at(-1)).toEqual({ type: 'answer', id: 1, value: null }));
  const opened: unknown[] = [];
  const open = (payload: unknown) => void opened.push(payload);
  host.handle(push, 'notificationOpened', open);
  // The first registration empties the queue, so a second handler must not receive the same
  // notification again.
  host.handle(push, 'notificationOpened', open);
  expect(opened).toEqual([{ orderId: 'o1' }]);
});

test('every listener hears events and the failures of their source', () => {
  const { host, reply } = startNative();
  const channel = 'cn.kestrafe.customer/network_recovery';
  const received: string[] = [];
  const stop = host.events(channel, () => received.push('first'));
  host.events(
    channel,
    () => received.push('second'),
    ({ code }) => received.push(code),
  );
  reply({ type: 'event', channel, value: null });
  // Only the first listener ends here. The second still hears the next event and then the failure,
  // whose code goes to its error callback.
  stop();
  reply({ type: 'event', channel, value: null });
  reply({ type: 'eventError', channel, code: 'GONE' });
  expect(received).toEqual(['first', 'second', 'second', 'GONE']);
});
