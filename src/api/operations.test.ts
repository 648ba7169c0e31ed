import { expect, test, vi } from 'vitest';
import type { ImageEncoding } from '#core/media/image-encoder.ts';
import { ApiClient } from './client/api-client.ts';
import { Endpoint } from './endpoint.ts';
import { accountCalls } from './testing/account-calls.ts';
import { orderCalls } from './testing/order-calls.ts';
import { recordRequest } from './testing/record-requests.ts';

vi.mock('#platform/files/index.ts', () => ({
  files: { read: async (path: string) => new File([path], path.slice(path.lastIndexOf('/') + 1)) },
}));
vi.mock('#core/media/image-encoder.ts', async (original) => ({
  ...(await original<object>()),
  openImageEncoder: () => ({
    encode: async ({ minimumSide }: ImageEncoding) => new TextEncoder().encode(`picture of ${minimumSide}`),
    close: () => undefined,
  }),
}));
vi.mock('#core/config/installed-app-version.ts', () => ({
  readInstalledAppVersion: async () => ({ versionName: '2.3.0', buildNumber: 57 }),
}));

/**
 * The files in `testing/requests` hold what each operation sends and the least that it accepts as an answer.
 * Change them with `npx vitest run src/api/operations.test.ts -u`, and read the difference. `-u` stands last: before a
 * file, it takes that for its value, and the snapshots of all tests are written anew.
 */
test.each([...accountCalls, ...orderCalls])(
  '$name sends its requests and reads their answers',
  async ({ name, calls }) => {
    const requests: string[] = [];
    for (const [operation, call] of Object.entries(calls)) {
      requests.push(`${operation}\n${await recordRequest(call)}`.replaceAll('\n', '\n  '));
    }
    await expect(`${requests.join('\n\n')}\n`).toMatchFileSnapshot(`testing/requests/${name}.txt`);
  },
);

test('no endpoint is missing here', async () => {
  const called = [...accountCalls, ...orderCalls].map(({ name }) => name);
  const isCalled = (api: { readonly name: string }): boolean =>
    api !== Endpoint && (called.includes(api.name) || isCalled(Object.getPrototypeOf(api)));
  const forgotten: string[] = [];
  for (const load of Object.values(import.meta.glob<object>('./*-api.ts'))) {
    for (const value of Object.values(await load())) {
      if (value.prototype instanceof Endpoint && !isCalled(value)) forgotten.push(value.name);
    }
  }
  expect(forgotten, 'Endpoints without example calls in src/api/testing').toEqual([]);
});

/** At 1.6 Mbit/s, in which several pictures are on their way for almost a minute. */
test('no upload is cut off on an ordinary network', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const outcomes: Record<string, string> = {};
  for (const { name, calls } of [...accountCalls, ...orderCalls]) {
    for (const [operation, call] of Object.entries(calls)) {
      const isVideo = /video/i.test(operation);
      vi.stubGlobal('fetch', (_: string, { body, signal }: RequestInit) => {
        if (!(body instanceof Blob)) return new Promise(() => {});
        outcomes[`${name}.${operation}`] = 'on its way';
        return new Promise((resolve) => {
          const arrive = () => {
            outcomes[`${name}.${operation}`] = 'arrived';
            resolve(Response.json({ success: true, data: {} }));
          };
          const arrival = setTimeout(arrive, isVideo ? 800_000 : 55_000);
          signal?.addEventListener('abort', () => clearTimeout(arrival));
        });
      });
      void (async () => call(new ApiClient()))().catch(() => undefined);
      await vi.advanceTimersByTimeAsync(900_000);
    }
  }
  expect(Object.keys(outcomes).length).toBeGreaterThan(10);
  expect(Object.entries(outcomes).filter(([, outcome]) => outcome !== 'arrived')).toEqual([]);
  vi.useRealTimers();
  vi.unstubAllGlobals();
});
