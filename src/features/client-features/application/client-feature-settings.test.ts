/*
 * Checks when the feature switches are loaded and which load counts, seen through
 * `postsEnabledProvider`. Fake timers control the random delay after an announcement, `app.become`
 * plays the return to the app, and `announce` plays the backend's message. Each test opens the
 * provider first, then counts calls of `fetchSettings` and reads the switch. The container and
 * mocks are set up anew before each test, so counts start at zero.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import {
  type ClientFeatureSettingsChange,
  ClientFeatureSettingsModel,
} from '#api/client-feature-settings-models.ts';
import { clientDeviceGroupProvider } from '#core/config/client-device-group.ts';
import { installedAppVersionProvider } from '#core/config/installed-app-version.ts';
import { pendingAnswer } from '#runtime/async/testing/pending-answer.ts';
import type { LifecycleState } from '#runtime/lifecycle.ts';
import { AsyncValue, Container, override } from '#runtime/providers/index.ts';
import {
  clientFeatureConfigurationChangesProvider,
  clientFeatureSettingsRepositoryProvider,
  postsEnabledProvider,
} from '../providers.ts';

/**
 * Hoisted together with the mock below, whose factory would otherwise run before this variable has
 * a value.
 */
const app = vi.hoisted(() => ({ become: (_: LifecycleState) => {} }));
vi.mock('#runtime/lifecycle.ts', () => ({
  lifecycle: {
    listen: (listener: typeof app.become) => {
      // The latest listener replaces the one before, which suits a controller that listens again
      // at each build. That is why unsubscribing has nothing to do.
      app.become = listener;
      return () => {};
    },
  },
}));

const posts = (postsEnabled: boolean) =>
  ClientFeatureSettingsModel.fromJson({ groups: { xiaomi: { postsEnabled } } });
const fetchSettings = vi.fn<() => Promise<ClientFeatureSettingsModel>>();
let announce: (change: ClientFeatureSettingsChange) => void;
let container: Container;

/**
 * Also lets pending promises go on, so `wait(0)` is enough for a load that is answered at once.
 */
const wait = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds);
/** The first screen that asks for a switch. */
function open() {
  container.listen(postsEnabledProvider, () => {});
  return wait(0);
}
const postsEnabled = () => container.read(postsEnabledProvider);

beforeEach(() => {
  // Comes before the container, so that the timers set by the controller are fake ones. The reset
  // below drops the calls and answers left by the test before.
  vi.useFakeTimers();
  fetchSettings.mockReset().mockResolvedValue(posts(true));
  container = new Container([
    override(clientFeatureSettingsRepositoryProvider, { fetchSettings }),
    override(clientFeatureConfigurationChangesProvider, (listener) => {
      announce = listener;
      return () => {};
    }),
    override(clientDeviceGroupProvider, AsyncValue.of('xiaomi')),
    override(installedAppVersionProvider, AsyncValue.of({ versionName: '1.0.0', buildNumber: 7 })),
  ]);
});
afterEach(() => {
  container.dispose();
  vi.useRealTimers();
});

test('a feature is off until the backend says otherwise, and a failure leaves the last word in force', async () => {
  const opened = open();
  expect(postsEnabled()).toBe(false);
  await opened;
  expect(postsEnabled()).toBe(true);
  fetchSettings.mockRejectedValue(new Error('offline'));
  app.become('resumed');
  await wait(0);
  expect(fetchSettings).toHaveBeenCalledTimes(2);
  expect(postsEnabled()).toBe(true);
});

test('changes for this client lead to one load, half a second to three seconds later', async () => {
  await open();
  fetchSettings.mockResolvedValue(posts(false));
  // The client is in group xiaomi with build 7, so neither this change nor build 8 concerns it.
  // Even the longest delay, 3,000 ms, then passes without a second load.
  announce({ clientGroup: 'huawei' });
  announce({ buildNumber: 8 });
  await wait(3_000);
  expect(fetchSettings).toHaveBeenCalledOnce();

  announce({});
  announce({ appVersion: '', buildNumber: 0 });
  announce({ clientGroup: 'xiaomi', appVersion: '1.0.0', buildNumber: 7 });
  // The delay is 500 ms plus 0 to 2,500 ms. At 499 ms no load can have started; 2,501 ms more
  // makes 3,000, by which it must have. The later announcements find the timer set and add none.
  await wait(499);
  expect(fetchSettings).toHaveBeenCalledOnce();
  await wait(2_501);
  expect(fetchSettings).toHaveBeenCalledTimes(2);
  expect(postsEnabled()).toBe(false);
});

test('whoever returns to the app waits for nothing', async () => {
  await open();
  announce({});
  // Shorter than the shortest delay, so the announced load is still waiting when the app returns.
  // That return loads at once and clears the timer, which is why the count stays at two
  // afterwards.
  await wait(100);
  app.become('resumed');
  await wait(0);
  expect(fetchSettings).toHaveBeenCalledTimes(2);
  await wait(3_000);
  expect(fetchSettings).toHaveBeenCalledTimes(2);
});

test('what was being fetched while a change came may be old and is never shown', async () => {
  await open();
  const outdated = pendingAnswer<ClientFeatureSettingsModel>();
  fetchSettings.mockReturnValueOnce(outdated.promise);
  app.become('resumed');
  await wait(0);
  announce({});
  await wait(0);
  // Answers the second load with posts off, after the change has set the timer. The controller
  // holds that result back, so the switch stays on.
  outdated.resolve(posts(false));
  await wait(400);
  expect(postsEnabled()).toBe(true);
  await wait(3_000);
  // The first load, the outdated one and its replacement. The replacement gets the default answer
  // again, because the outdated promise was queued for one call only.
  expect(fetchSettings).toHaveBeenCalledTimes(3);
  expect(postsEnabled()).toBe(true);
});

test('the first switches count at once, whatever is announced while they come', async () => {
  const first = pendingAnswer<ClientFeatureSettingsModel>();
  fetchSettings.mockReturnValueOnce(first.promise);
  await open();
  announce({});
  // Lets the check of whether the change concerns this client finish, so the timer is set before
  // the first switches arrive. They still count, because there is no earlier value to keep.
  await wait(0);
  first.resolve(posts(true));
  await wait(0);
  expect(postsEnabled()).toBe(true);
  await wait(3_000);
  expect(fetchSettings).toHaveBeenCalledTimes(2);
});
