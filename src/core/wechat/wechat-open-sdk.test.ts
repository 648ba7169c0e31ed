/*
 * Drives `WechatOpenSdk` against a host whose `invoke` is a mock, so a test decides what the
 * platform answers and then looks at the returned value, the error's code or the arguments sent.
 * The mock is shared and reset before each test, with an accepting answer as the default. The last
 * two tests need no host: they hand raw text and callback objects straight to the parsing
 * functions.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { type Host, HostError, HostMethodMissing } from '#platform/host/index.ts';
import { WechatOpenSdk } from './wechat-open-sdk.ts';
import { parseWechatAppParameter, readWechatOpenSdkEvent } from './wechat-open-sdk-event.ts';

const invoke = vi.fn();
const wechat = new WechatOpenSdk({ invoke } as unknown as Host);
/**
 * Cuts off the channel name that `#invoke` passes first, which leaves the method followed by its
 * arguments.
 */
const lastCall = () => invoke.mock.lastCall?.slice(1);

beforeEach(() => void invoke.mockReset().mockResolvedValue({ accepted: true }));

test('an authorization counts only with the state that was sent', async () => {
  // Echoes the state it receives, because `authorize` draws a new one for each call and a fixed
  // state would not match.
  invoke.mockImplementation(async (_channel, _method, { state }) => ({ state, code: 'code-1' }));
  expect(await wechat.authorize()).toEqual({ code: 'code-1' });
  const [, { state }] = lastCall() as [string, { state: string }];
  expect(state).toMatch(/^[\w-]{32}$/);

  const invalid = { code: 'WECHAT_AUTH_RESPONSE_INVALID' };
  // The first answer carries the state of the earlier, successful call, so even with a code it is
  // stale here.
  for (const answer of [{ state, code: 'code-1' }, { state: 'other' }, null]) {
    invoke.mockResolvedValue(answer);
    await expect(wechat.authorize()).rejects.toMatchObject(invalid);
  }
  // The state matches this time, so it is the empty code alone that makes the answer invalid.
  invoke.mockImplementation(async (_channel, _method, { state }) => ({ state, code: '' }));
  await expect(wechat.authorize()).rejects.toMatchObject(invalid);
});

test('whoever turns back in WeChat gets no error, but any other failure is one', async () => {
  invoke.mockRejectedValue(new HostError('CANCELLED', '已取消'));
  expect(await wechat.authorize()).toBeUndefined();
  invoke.mockRejectedValue(new HostError('BUSY', '微信忙'));
  await expect(wechat.authorize()).rejects.toMatchObject({ code: 'BUSY' });
});

// `#invoke` keeps the host's code but replaces a text that `hostTextForPeople` rejects, as with
// the Java exception. A missing method gets a code and text of its own.
test.each([
  [new HostError('BUSY', '微信忙'), 'BUSY', '微信忙'],
  [new HostError('BUSY', 'java.lang.NullPointerException'), 'BUSY', '微信 OpenSDK 调用失败'],
  [new HostMethodMissing('wechat', 'any'), 'WECHAT_UNSUPPORTED_PLATFORM', '当前安装包未包含微信 OpenSDK'],
])('failures of the host are readable: %s', async (failure, code, message) => {
  invoke.mockRejectedValue(failure);
  await expect(wechat.isWechatInstalled()).rejects.toMatchObject({ code, message });
});

test('a mini program is named exactly, and WeChat may refuse it', async () => {
  const request = { userName: ' gh_1 ', path: ' pages/pay?id=1 ', environment: 'test' } as const;
  expect(await wechat.launchMiniProgram(request)).toEqual({ accepted: true });
  expect(lastCall()).toEqual([
    'launchMiniProgram',
    { userName: 'gh_1', path: 'pages/pay?id=1', environment: 'TEST' },
  ]);
  // No answer means "not accepted" here and throws nothing, unlike the two share methods, which
  // turn the same answer into an exception.
  invoke.mockResolvedValue(null);
  expect(await wechat.launchMiniProgram(request)).toEqual({ accepted: false });

  // Forgets the two launches above, which would otherwise fail the final check that a wrong
  // request never reaches the host.
  invoke.mockClear();
  for (const wrong of [{ userName: 'wx_1' }, { path: ' ' }]) {
    const launch = wechat.launchMiniProgram({ ...request, ...wrong });
    await expect(launch).rejects.toMatchObject({ code: 'WECHAT_MINI_PROGRAM_REQUEST_INVALID' });
  }
  expect(invoke).not.toHaveBeenCalled();
});

test('a shared picture has at most 10 MB, and a refusal is a failure', async () => {
  const largest = 10 * 1024 * 1024;
  expect(await wechat.shareImage(new Uint8Array(largest), 'timeline')).toEqual({ accepted: true });
  // The limit is inclusive: 10 * 1024 * 1024 = 10485760 bytes pass above, while 0 and 10485761 are
  // refused.
  for (const size of [0, largest + 1]) {
    const share = wechat.shareImage(new Uint8Array(size), 'session');
    await expect(share).rejects.toMatchObject({ code: 'WECHAT_SHARE_IMAGE_INVALID' });
  }
  invoke.mockResolvedValue({});
  const refused = wechat.shareImage(new Uint8Array(1), 'session');
  await expect(refused).rejects.toMatchObject({ code: 'WECHAT_SHARE_REJECTED' });
});

// Each link breaks one condition: the scheme, the user name, the exact path, a fragment longer
// than its `#`, or being an absolute address.
test.each([
  'http://pay.test/friend-pay#t',
  'https://me@pay.test/friend-pay#t',
  'https://pay.test/friend-pay/more#t',
  'https://pay.test/friend-pay#',
  'friend-pay',
])('no link to pay for a friend: %s', async (link) => {
  await expect(wechat.shareFriendPayLink(link)).rejects.toMatchObject({ code: 'WECHAT_SHARE_URL_INVALID' });
  expect(invoke).not.toHaveBeenCalled();
});

// JSON values become text and null ones are dropped. Text that is neither an object nor a query
// gives no values, yet stays readable in `raw`.
test.each([
  [' {"order":"7","paid":true,"sum":1.5,"none":null} ', { order: '7', paid: 'true', sum: '1.5' }],
  ['pages/pay?order=7&paid=1', { order: '7', paid: '1' }],
  ['order=7&paid=1', { order: '7', paid: '1' }],
  ['done', {}],
  ['["a"]', {}],
  [undefined, {}],
])('a mini program hands back %s', (text, values) => {
  const parameter = parseWechatAppParameter(text);
  expect(parameter.raw).toBe(text?.trim() ?? '');
  expect(Object.fromEntries(parameter.values)).toEqual(values);
});

test('callbacks are read leniently, but not when a value is of the wrong kind', () => {
  expect(readWechatOpenSdkEvent({ receivedAtMillis: 'now' })).toMatchObject({
    type: 'UNKNOWN',
    isMiniProgramReturn: false,
    receivedAt: undefined,
  });
  const returned = readWechatOpenSdkEvent({
    type: 'MINI_PROGRAM_RESPONSE',
    errorCode: -2,
    extMsg: 'order=7',
    receivedAtMillis: 1_000,
  });
  expect(returned).toMatchObject({ isMiniProgramReturn: true, errorCode: -2, receivedAt: new Date(1_000) });
  expect(returned.appParameter.values.get('order')).toBe('7');
  // An unreadable time above merely became `undefined`, but a message that is a number makes the
  // whole callback fail.
  expect(() => readWechatOpenSdkEvent({ message: 7 })).toThrow();
});
