import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { InstalledAppVersionReader } from './installed-app-version.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

test.each([
  [' 2.3.0 ', '2147483647', { versionName: '2.3.0', buildNumber: 2147483647 }],
  ['2.3.0', '2147483648', undefined],
  ['2.3.0', '0', undefined],
  ['2.3.0', '1a', undefined],
  [' ', '1', undefined],
  ['x'.repeat(33), '1', undefined],
])('version "%s" with build %s', async (versionName, buildNumber, expected) => {
  const reader = new InstalledAppVersionReader(async () => ({ versionName, buildNumber }));
  expect(await reader.read()).toEqual(expected);
});

test('the version is loaded until it is known, and by one reader at a time', async () => {
  const load = vi
    .fn(async () => ({ versionName: '2.3.0', buildNumber: '57' }))
    .mockReturnValueOnce(new Promise(() => {}))
    .mockRejectedValueOnce(new Error('no host'));
  const reader = new InstalledAppVersionReader(load);
  const waiting = Promise.all([reader.read(), reader.read()]);
  await vi.advanceTimersByTimeAsync(2_000);
  expect(await waiting).toEqual([undefined, undefined]);
  expect(await reader.read()).toBeUndefined();
  expect(load).toHaveBeenCalledTimes(2);

  const version = { versionName: '2.3.0', buildNumber: 57 };
  expect([await reader.read(), await reader.read()]).toEqual([version, version]);
  expect(load).toHaveBeenCalledTimes(3);
});
