import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { AuthorizedAccessToken } from '#core/session/authorized-access-token.ts';
import { memoryFiles } from '#platform/files/index.ts';
import { ApiClient } from './api-client.ts';
import {
  ApiConnectionException,
  ApiException,
  ApiResponseException,
  OperationTimeoutException,
} from './errors.ts';
import { multipartForm } from './multipart-form.ts';
import { ServerClock } from './server-clock.ts';

const uri = 'https://api.test/api/v1/orders';
const version = { versionName: '2.3.0', buildNumber: 57 };
const success = (data: unknown) => Response.json({ success: true, data });
const refusal = (status: number, code: string) => Response.json({ code, message: '不行' }, { status });

const fetch = vi.fn<typeof globalThis.fetch>();
const files = memoryFiles();
const client = new ApiClient({
  readVersion: async () => version,
  readDeviceGroup: async () => 'xiaomi',
  files,
});
const sentHeaders = (call = 0) => Object.fromEntries(new Headers(fetch.mock.calls[call]?.[1]?.headers));

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal(
    'fetch',
    fetch.mockReset().mockImplementation(async () => success({})),
  );
  client.accessTokens = undefined;
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/** Accepts the second token only, like `authorized` with a backend that rejects the first. */
function refreshingOnce() {
  const authorized: AuthorizedAccessToken['authorized'] = async (action) => {
    try {
      return await action(new AuthorizedAccessToken('old', authorized));
    } catch {
      return action(new AuthorizedAccessToken('new', authorized));
    }
  };
  return { authorized };
}

test('every request tells which installation sends it, whatever the caller says', async () => {
  const headers = { Accept: 'application/json', 'x-app-platform': 'IOS', 'x-app-version': '9' };
  await client.send({ method: 'GET', uri, headers });
  expect(sentHeaders()).toEqual({
    accept: 'application/json',
    'x-app-platform': 'ANDROID',
    'x-app-version': '2.3.0',
    'x-app-build-number': '57',
    'x-app-device-group': 'xiaomi',
  });
  expect(fetch.mock.calls[0]?.[1]).toMatchObject({ cache: 'no-store', credentials: 'omit' });
});

test.each([
  { known: undefined, headers: { 'x-app-platform': 'ANDROID' } },
  {
    known: version,
    headers: {
      'x-app-platform': 'ANDROID',
      'x-app-version': '2.3.0',
      'x-app-build-number': '57',
      'x-app-device-group': 'unknown',
    },
  },
])('an unknown device group is only told with a version: $known', async ({ known, headers }) => {
  const unknown = new ApiClient({
    readVersion: async () => known,
    readDeviceGroup: async () => undefined,
    files,
  });
  await unknown.send({ method: 'GET', uri });
  expect(sentHeaders()).toEqual(headers);
});

test('a signed-in request goes out with the current token and can be repeated with its whole form', async () => {
  client.accessTokens = refreshingOnce();
  const bodies: string[] = [];
  fetch.mockImplementation(async (_, request) => {
    bodies.push(await new Response(request?.body).text());
    return bodies.length === 1 ? refusal(401, 'ACCESS_TOKEN_INVALID') : success({});
  });
  const form = multipartForm({ content: 'a\nb' }, [
    { field: 'file', content: new Blob(['bytes']), fileName: '图"1".jpg', contentType: 'image/jpeg' },
  ]);
  await client.send({ method: 'POST', uri, body: form, accessToken: 'given' });
  expect([sentHeaders(0).authorization, sentHeaders(1).authorization]).toEqual(['Bearer old', 'Bearer new']);
  expect(bodies[1]).toBe(bodies[0]);

  const boundary = form.type.replace('multipart/form-data; boundary=', '');
  expect(bodies[0]).toBe(
    `--${boundary}\r\nContent-Disposition: form-data; name="content"\r\n\r\na\nb\r\n` +
      `--${boundary}\r\nContent-Disposition: form-data; name="file"; filename="图%221%22.jpg"\r\n` +
      `Content-Type: image/jpeg\r\n\r\nbytes\r\n--${boundary}--\r\n`,
  );
});

test('a request within a signed-in call belongs to that call', async () => {
  client.accessTokens = { authorized: () => Promise.reject(new Error('a call of its own')) };
  await client.send({
    method: 'GET',
    uri,
    accessToken: new AuthorizedAccessToken('t', refreshingOnce().authorized),
  });
  expect(sentHeaders().authorization).toBe('Bearer old');
});

test('without authentication the token is sent as given, once', async () => {
  client.accessTokens = refreshingOnce();
  fetch.mockImplementation(async () => refusal(401, 'ACCESS_TOKEN_INVALID'));
  const logout = client.send({ method: 'POST', uri, accessToken: 'given', authenticate: false });
  await expect(logout).rejects.toMatchObject({ statusCode: 401, error: { code: 'ACCESS_TOKEN_INVALID' } });
  expect(fetch).toHaveBeenCalledOnce();
  expect(sentHeaders().authorization).toBe('Bearer given');
});

test('a 401 without an error envelope is an unusable answer', async () => {
  fetch.mockResolvedValue(new Response('<html>', { status: 401 }));
  await expect(client.send({ method: 'GET', uri })).rejects.toThrow(ApiResponseException);
});

/** Like the browser's: answers never, and fails when it is aborted. */
const silence: typeof globalThis.fetch = (_, request) =>
  new Promise((_, reject) => {
    request?.signal?.addEventListener('abort', () => reject(new DOMException('aborted', 'AbortError')));
  });

test('a lost network and a silent backend have texts of their own', async () => {
  fetch.mockRejectedValueOnce(new TypeError('Failed to fetch'));
  const lost = client.send({ method: 'GET', uri });
  await expect(lost).rejects.toThrow(new ApiConnectionException('网络连接失败，请检查网络后重试'));

  fetch.mockImplementationOnce(silence);
  const settled = vi.fn();
  const silent = client.send({ method: 'GET', uri }).catch(settled);
  await vi.advanceTimersByTimeAsync(14_999);
  expect(settled).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  await silent;
  expect(settled).toHaveBeenCalledWith(new OperationTimeoutException(15_000, '请求超时，请稍后重试'));
});

test('answers set the server clock, unless a cache may have kept them', async () => {
  const date = 'Sat, 02 Jan 2027 03:04:05 GMT';
  const synchronize = vi.spyOn(ServerClock.instance, 'synchronize');
  const answers: Record<string, string>[] = [{ date, age: '3' }, { date: 'soon' }, { date }];
  for (const headers of answers) {
    fetch.mockResolvedValueOnce(new Response('', { headers }));
    await client.send({ method: 'GET', uri });
  }
  expect(synchronize.mock.calls).toEqual([[new Date(date), expect.any(Number)]]);
});

/** Sends a chunk every 10 s, unless the request is aborted. */
const slowAnswer =
  (chunks: readonly string[]): typeof globalThis.fetch =>
  async (_, request) =>
    new Response(
      new ReadableStream<Uint8Array>({
        async start(controller) {
          request?.signal?.addEventListener('abort', () =>
            controller.error(new DOMException('aborted', 'AbortError')),
          );
          for (const chunk of chunks) {
            await new Promise((resolve) => setTimeout(resolve, 10_000));
            controller.enqueue(new TextEncoder().encode(chunk));
          }
          controller.close();
        },
      }),
      { headers: { 'content-length': '6' } },
    );

test('a download may take long as long as it moves on, and appears when it is whole', async () => {
  fetch.mockImplementationOnce(slowAnswer(['ab', 'cd', 'ef']));
  const onProgress = vi.fn();
  const download = client.download({ uri, target: 'chat/voice.ogg', onProgress });
  await vi.advanceTimersByTimeAsync(29_000);
  expect(await files.read('chat/voice.ogg')).toBeUndefined();
  await vi.advanceTimersByTimeAsync(1_000);
  await download;
  expect(await (await files.read('chat/voice.ogg'))?.text()).toBe('abcdef');
  expect(onProgress.mock.calls).toEqual([
    [2, 6],
    [4, 6],
    [6, 6],
  ]);
});

test('a failed download leaves the target as it was and nothing behind', async () => {
  await files.write('chat/picture.jpg', 'before');
  const remove = vi.spyOn(files, 'remove');
  fetch.mockResolvedValueOnce(refusal(404, 'NOT_FOUND'));
  await expect(client.download({ uri, target: 'chat/picture.jpg' })).rejects.toThrow(ApiException);
  expect(await (await files.read('chat/picture.jpg'))?.text()).toBe('before');
  expect(remove).toHaveBeenCalledOnce();
});
