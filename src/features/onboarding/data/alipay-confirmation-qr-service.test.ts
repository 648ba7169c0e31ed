/*
 * Checks which addresses the service accepts and what it makes of the answers, with a fake host in
 * place of the network. The service follows redirects itself, so one call of invoke is one
 * request, and the number of calls shows how far it went.
 */
import { expect, test, vi } from 'vitest';
import { type ForeignResponse, type Host, HostError } from '#platform/host/index.ts';
import { AlipayConfirmationQrService, isAlipayConfirmationQrUri } from './alipay-confirmation-qr-service.ts';

const link = 'https://mobilecodec.alipay.com/show.htm?code=1';
const picture = 'https://t.alipayobjects.com/code.png';

/** A web that answers these addresses. */
function webOf(answers: Readonly<Record<string, Partial<ForeignResponse>>>) {
  // An address that isn't listed gets a 404 with an empty body, which load turns into a failure.
  const invoke = vi.fn(async (_channel: string, _method: string, { url }: { url: string }) => ({
    status: 404,
    headers: {},
    body: new Uint8Array(),
    ...answers[url],
  }));
  const service = new AlipayConfirmationQrService({ invoke } as unknown as Host);
  return { service, invoke };
}

/**
 * The location may be relative: '/a' is resolved against the address that redirected.
 */
const to = (location: string) => ({ status: 302, headers: { location } });
const code = { status: 200, headers: { 'content-type': 'image/png' }, body: new Uint8Array([1]) };

// 443 is the default port of https, so URL drops it and the port reads as empty, while 8443 stays.
// The picture's host is refused here, as it may only be the target of a redirect.
test.each([
  [link, true],
  ['https://mobilecodec.alipay.com:443/show.htm', true],
  ['https://mobilecodec.alipay.com:8443/show.htm', false],
  ['https://me@mobilecodec.alipay.com/show.htm', false],
  ['https://mobilecodec.alipay.com/show.htm#1', false],
  ['http://mobilecodec.alipay.com/show.htm', false],
  ['https://mobilecodec.alipay.com/other.htm', false],
  [picture, false],
  ['no link', false],
])('%s: %s', (address, isLink) => {
  expect(isAlipayConfirmationQrUri(address)).toBe(isLink);
});

// Four requests are the limit: the link, /a, /b and the picture just fit. With /c in between, the
// fourth request goes to /c and the picture is never fetched.
test('three redirects lead to the picture, a fourth to nothing', async () => {
  const hops = { [link]: to('/a'), 'https://mobilecodec.alipay.com/a': to('/b') };
  const short = webOf({ ...hops, 'https://mobilecodec.alipay.com/b': to(picture), [picture]: code });
  expect(await short.service.load(link)).toEqual(code.body);
  const long = webOf({
    ...hops,
    'https://mobilecodec.alipay.com/b': to('/c'),
    'https://mobilecodec.alipay.com/c': to(picture),
    [picture]: code,
  });
  await expect(long.service.load(link)).rejects.toThrow('认证码加载失败，请刷新后重试');
  expect(long.invoke).toHaveBeenCalledTimes(4);
});

test('no other place is ever asked', async () => {
  // The first has a foreign host, the second the right host but no https. Both would answer with a
  // picture, so only the check before the request can stop them.
  for (const elsewhere of ['https://evil.example/code.png', 'http://t.alipayobjects.com/code.png']) {
    const { service, invoke } = webOf({ [link]: to(elsewhere), [elsewhere]: code });
    await expect(service.load(link)).rejects.toThrow('认证码地址无效，请刷新后重试');
    expect(invoke).toHaveBeenCalledTimes(1);
  }
});

test('only a picture will do, and not an endless one', async () => {
  for (const answer of [
    { ...code, headers: { 'content-type': 'text/html' } },
    { ...code, body: new Uint8Array() },
  ]) {
    await expect(webOf({ [link]: answer }).service.load(link)).rejects.toThrow(
      '认证码加载失败，请刷新后重试',
    );
  }
  const { service, invoke } = webOf({});
  // The host is what measures the size; the service only translates this code into a message of
  // its own.
  invoke.mockRejectedValue(new HostError('TOO_LARGE'));
  await expect(service.load(link)).rejects.toThrow('认证码图片过大，请刷新后重试');
});
