// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { AuthRepository } from '#features/auth/domain/auth-repository.ts';
import { authProvider, authRepositoryProvider } from '#features/auth/providers.ts';
import { accountDeviceLifecycleProvider } from '#features/devices/providers.ts';
import type { PushNotificationNavigator } from '#features/push/application/push-notification-navigator.ts';
import {
  type PushNotificationOpen,
  pushNotificationNavigatorProvider,
  pushRegistrationLifecycleProvider,
} from '#features/push/providers.ts';
import { navigatorProvider } from '#runtime/navigation/index.ts';
import { Container, Notifier, notifier, override } from '#runtime/providers/index.ts';
import { customerShellTabProvider } from '#shared/application/customer-shell-tab-controller.ts';
import { accountScopedProvider } from '#shared/application/feature-slots.ts';
import { customerAppLifecycleProvider } from './customer-app-lifecycle.ts';

class Draft extends Notifier<string> {
  override build() {
    return '';
  }
}
const draft = notifier('draft', () => new Draft(), { keep: true });

const devices = { activate: vi.fn(async () => {}), suspend: vi.fn() };
const push = {
  activate: vi.fn(async () => {}),
  suspend: vi.fn(),
  deactivateBeforeLogout: async () => {},
  setNotificationOpenHandler: vi.fn<(handler?: (opening: PushNotificationOpen) => void) => void>(),
  syncBadge: async () => {},
};
const openedOrders: (string | undefined)[] = [];
let container: Container;

const tap = (orderId: string) => push.setNotificationOpenHandler.mock.lastCall?.[0]?.({ orderId });

function signIn(accountId: string | undefined) {
  const session = accountId
    ? { accountId, cancellationBlocked: false, cancellationRevoked: false }
    : undefined;
  const status = session ? 'authenticated' : 'unauthenticated';
  container.notifier(authProvider).state = { status, isBusy: false, session };
}

beforeEach(() => {
  vi.clearAllMocks();
  openedOrders.length = 0;
  container = new Container([
    override(authRepositoryProvider, {
      restoreSession: () => new Promise(() => {}),
    } as unknown as AuthRepository),
    override(accountDeviceLifecycleProvider, devices),
    override(pushRegistrationLifecycleProvider, push),
    override(pushNotificationNavigatorProvider, {
      open: async (_: unknown, { orderId }: PushNotificationOpen) => void openedOrders.push(orderId),
    } as unknown as PushNotificationNavigator),
    override(accountScopedProvider, [draft]),
  ]);
  container.notifier(customerAppLifecycleProvider);
});
afterEach(() => container.dispose());

test('a tapped notification waits until the start is over and its account is still there', async () => {
  signIn('first');
  tap('order-of-first');
  signIn('second');
  tap('order-of-second');
  await Promise.resolve();
  expect(openedOrders).toEqual([]);
  container.notifier(customerAppLifecycleProvider).completeStartup();
  await vi.waitFor(() => expect(openedOrders).toEqual(['order-of-second']));
});

test('a device that cannot be described does not keep the account from its pushes', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  devices.activate.mockRejectedValue(new Error('no brand'));
  container.notifier(customerAppLifecycleProvider).completeStartup();
  expect(push.suspend).toHaveBeenCalled();
  signIn('first');
  expect(push.activate).toHaveBeenCalledWith('first');
  await vi.waitFor(() => expect(console.warn).toHaveBeenCalled());
});

test('a sign-out clears the house, once the page that it came from has had its say', async () => {
  const navigator = container.notifier(navigatorProvider);
  signIn('first');
  container.notifier(draft).state = 'only for the first';
  container.notifier(customerShellTabProvider).select('profile');
  void navigator.push('settings');
  void navigator.push('password');
  const { top } = navigator;

  signIn(undefined);
  expect(top.isOpen()).toBe(true);
  await vi.waitFor(() => expect(navigator.routes).toEqual([navigator.first]));
  expect(container.read(customerShellTabProvider)).toBe('home');
  expect(container.read(draft)).toBe('');
});

test('whoever takes the place of another account at once finds nothing of it', () => {
  signIn('first');
  container.notifier(draft).state = 'only for the first';
  signIn('second');
  expect(container.read(draft)).toBe('');
});
