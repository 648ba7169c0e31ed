import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { AccountDevicesApi } from '#api/account-devices-api.ts';
import { ApiConnectionException } from '#api/client/errors.ts';
import { RefreshingAccessTokenProvider } from '#core/session/refreshing-access-token-provider.ts';
import { SecureSessionStore } from '#core/session/secure-session-store.ts';
import { memorySecureStorage } from '#platform/secure-storage/index.ts';
import { pendingAnswer } from '#runtime/async/testing/pending-answer.ts';
import { PlatformAccountDeviceLifecycle } from './platform-account-device-lifecycle.ts';

const minute = 60_000;
const sync = vi.fn<AccountDevicesApi['sync']>();
const log = vi.spyOn(console, 'info');
let sessions: SecureSessionStore;
let devices: PlatformAccountDeviceLifecycle;

const signIn = (accountId: string) =>
  sessions.write({
    accessToken: `${accountId}-access`,
    refreshToken: `${accountId}-refresh`,
    accessTokenExpiresAt: new Date(Date.now() + 600 * minute),
    accountId,
    roles: [],
  });

beforeEach(async () => {
  vi.useFakeTimers();
  sync.mockReset().mockResolvedValue(undefined);
  log.mockReset().mockReturnValue(undefined);
  sessions = new SecureSessionStore(memorySecureStorage());
  devices = new PlatformAccountDeviceLifecycle({
    api: { sync },
    accessTokens: new RefreshingAccessTokenProvider(sessions, vi.fn()),
    sessions,
    deviceIds: { getOrCreate: async () => 'installation-1' },
    environment: 'test',
    readHardware: async () => ({
      brand: 'Xiaomi',
      manufacturer: null,
      model: null,
      modelName: null,
      osName: 'Android',
      osVersion: '15',
      androidVersion: '15',
    }),
    readVersion: async () => undefined,
  });
  await signIn('a');
});
afterEach(() => void vi.useRealTimers());

test('an account reports its device every five minutes at most, and again after a failure', async () => {
  sync.mockRejectedValueOnce(new ApiConnectionException('secret'));
  await devices.activate('a');
  expect(log.mock.calls).toEqual([['Account device sync deferred:', 'ApiConnectionException']]);
  await Promise.all([devices.activate('a'), devices.activate('a')]);
  expect(sync).toHaveBeenCalledTimes(2);
  expect(sync.mock.lastCall?.[1]).toMatchObject({
    installationId: 'installation-1',
    platform: 'ANDROID',
    appEnvironment: 'test',
    brand: 'Xiaomi',
    appVersion: null,
    buildNumber: null,
  });

  vi.advanceTimersByTime(5 * minute - 1);
  await devices.activate('a');
  expect(sync).toHaveBeenCalledTimes(2);
  vi.advanceTimersByTime(1);
  await devices.activate('a');
  expect(sync).toHaveBeenCalledTimes(3);
});

test('the next account waits for the running report, not for the five minutes', async () => {
  const first = pendingAnswer<undefined>();
  sync.mockReturnValueOnce(first.promise);
  const reported = devices.activate('a');
  await vi.waitFor(() => expect(sync).toHaveBeenCalledOnce());
  await signIn('b');
  const next = devices.activate('b');
  await vi.advanceTimersByTimeAsync(100);
  expect(sync).toHaveBeenCalledOnce();
  first.resolve(undefined);
  await Promise.all([reported, next]);
  expect(sync.mock.lastCall?.[0]).toMatchObject({ value: 'b-access' });
});

test('nothing is sent for whoever is signed out, or was signed out meanwhile', async () => {
  await devices.activate('b');
  expect(log).not.toHaveBeenCalled();
  const report = devices.activate('a');
  devices.suspend();
  await report;
  expect(sync).not.toHaveBeenCalled();
});
