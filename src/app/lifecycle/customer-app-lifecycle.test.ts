// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { appModePreferenceStoreProvider } from '#features/app-mode/providers.ts';
import type { AuthRepository } from '#features/auth/domain/auth-repository.ts';
import { authProvider, authRepositoryProvider } from '#features/auth/providers.ts';
import { accountDeviceLifecycleProvider } from '#features/devices/providers.ts';
import {
  type PushDestinationResolver,
  type PushNotificationOpen,
  pushDestinationResolverProvider,
  pushRegistrationLifecycleProvider,
} from '#features/push/providers.ts';
import { pendingAnswer } from '#runtime/async/testing/pending-answer.ts';
import { Broadcast } from '#runtime/broadcast.ts';
import { nextFrame } from '#runtime/frames.ts';
import { routeStackProvider } from '#runtime/navigation/index.ts';
import {
  AsyncNotifier,
  AsyncValue,
  asyncProvider,
  Container,
  family,
  notifier,
  override,
  port,
  provider,
} from '#runtime/providers/index.ts';
import { retained } from '#shared/application/retained.ts';
import { customerShellTabProvider } from '#shared/application/shell-tabs.ts';
import { type FirstScreen, firstScreenProvider } from '../startup/first-screen.ts';
import { customerAppLifecycleProvider } from './customer-app-lifecycle.ts';
import { sessionEndingsProvider } from './ended-session-notice.ts';

// Vitest hoists this call above the imports, so the modules under test get the mock as soon as
// they load.
vi.mock('#platform/files/index.ts', () => ({ files: { sweepTemporary: async () => {} } }));

/** A feature as any is written: nothing in it says that its data belongs to an account. */
interface AddressRepository {
  list(): Promise<string[]>;
}
const addressRepository = port<AddressRepository>('AddressRepository');
/**
 * The class is declared further down. That works because the factory runs only when the provider
 * is first used, after the module has been evaluated.
 */
const addressBook = notifier('addressBook', () => new AddressBook());
const address = family((index: number) =>
  asyncProvider('address', async (ref) => (await ref.need(addressBook))[index]),
);
/**
 * Careless on purpose: an instance that outlived a change of account would add to its old list and
 * return "home of first" before "home of second". The tests pass only if the lifecycle has the
 * whole notifier replaced.
 */
class AddressBook extends AsyncNotifier<string[]> {
  /** What build() forgets to clear. */
  readonly #seen: string[] = [];

  override async build() {
    const { ref } = this;
    this.#seen.push(...(await retained(ref, ref.read(addressRepository).list())));
    // A copy, so a later build() that adds to the list can't alter a value already handed out.
    return [...this.#seen];
  }

  /** Asks nobody whether it is still wanted. */
  async add(saving: Promise<string>) {
    const saved = await saving;
    // The account may have changed during the await. The write then comes from a notifier that has
    // been replaced, and must not reach whoever listens now.
    this.state = AsyncValue.of([saved]);
  }
}

const devices = { activate: vi.fn(async () => {}), suspend: vi.fn() };
const push = {
  activate: vi.fn(async () => {}),
  suspend: vi.fn(),
  deactivateBeforeLogout: async () => {},
  setNotificationOpenHandler: vi.fn<(handler?: (opening: PushNotificationOpen) => void) => void>(),
  syncBadge: async () => {},
  resetBadge: async () => {},
};
const sessionEndings = new Broadcast();
const openedOrders: (string | undefined)[] = [];
let container: Container;

/**
 * Calls the handler that was set last. After a dispose that is undefined, and the tap does
 * nothing.
 */
const tap = (orderId: string) => push.setNotificationOpenHandler.mock.lastCall?.[0]?.({ orderId });

/**
 * Writes the auth state directly, without the repository. Each call makes a new session object, so
 * the lifecycle sees a change even for the same account.
 */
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
      // Stays pending for good, so no restored session can overwrite what signIn sets.
      restoreSession: () => new Promise(() => {}),
    } as unknown as AuthRepository),
    override(accountDeviceLifecycleProvider, devices),
    override(pushRegistrationLifecycleProvider, push),
    override(sessionEndingsProvider, sessionEndings.listen),
    override(pushDestinationResolverProvider, {
      // Notes the order and resolves to undefined, so the test sees which openings got this far.
      resolve: async ({ orderId }: PushNotificationOpen) => void openedOrders.push(orderId),
    } as unknown as PushDestinationResolver),
    override(appModePreferenceStoreProvider, { read: async () => undefined, write: async () => {} }),
    override(addressRepository, {
      // The account is read at the time of the call, so the text shows for whom the list was
      // loaded.
      list: async () => [`home of ${container.read(authProvider).session?.accountId}`],
    }),
  ]);
  // Creating the notifier runs its build(), which follows the auth state and sets the handler that
  // tap needs.
  container.notifier(customerAppLifecycleProvider);
});
afterEach(() => container.dispose());

test('a tapped notification waits until the start is over and its account is still there', async () => {
  signIn('first');
  tap('order-of-first');
  // The change of account empties the waiting openings, which drops the order of the first person.
  signIn('second');
  tap('order-of-second');
  // Gives the queue a turn, so the empty list below isn't merely a matter of asking too early.
  await Promise.resolve();
  expect(openedOrders).toEqual([]);
  container.notifier(customerAppLifecycleProvider).completeStartup();
  await vi.waitFor(() => expect(openedOrders).toEqual(['order-of-second']));
});

test('a device that cannot be described does not keep the account from its pushes', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  devices.activate.mockRejectedValue(new Error('no brand'));
  container.notifier(customerAppLifecycleProvider).completeStartup();
  // Nobody is signed in yet, so the end of the start suspends the services. The sign-in then
  // activates both in one loop, where each rejection is caught separately and can't stop the
  // other.
  expect(push.suspend).toHaveBeenCalled();
  signIn('first');
  expect(push.activate).toHaveBeenCalledWith('first');
  await vi.waitFor(() => expect(console.warn).toHaveBeenCalled());
});

test('a sign-out closes all pages, once the one that it came from has shown its notice', async () => {
  const navigator = container.notifier(routeStackProvider);
  signIn('first');
  container.notifier(customerShellTabProvider).select('profile');
  void navigator.push('settings');
  void navigator.push('password');
  const { top } = navigator;
  void navigator.byItself.push('what the microphone is for', { name: 'permissionExplanation' });

  signIn(undefined);
  // The pages are closed one frame after the sign-out, so the one on top is still open here.
  expect(top.isOpen()).toBe(true);
  await vi.waitFor(() => expect(navigator.routes).toEqual([navigator.first]));
  expect(container.read(customerShellTabProvider)).toBe('home');
});

// In the second case the session passes from one person to the next in a single step. The data
// still has the first as its owner, so the lifecycle resets everything unkept during the sign-in
// itself.
test.each([
  [
    'signs in after a sign-out',
    async () => {
      signIn(undefined);
      await nextFrame();
    },
  ],
  ['takes their place at once', async () => {}],
])('a new feature shows nothing of one person to the next, who %s', async (_, leave) => {
  signIn('first');
  const closePage = container.listen(address(0), () => {});
  expect(await container.outcome(address(0))).toBe('home of first');
  const saving = pendingAnswer<string>();
  const added = container.notifier(addressBook).add(saving.promise);
  // With the page closed nobody listens to the address any more, and its cached value has to go
  // all the same.
  closePage();

  await leave();
  signIn('second');
  const seen: unknown[] = [];
  // The last argument also reports the current value at once, so a leftover would be caught even
  // if it was replaced right away.
  container.listen(address(0), ({ value }) => seen.push(value), true);
  container.listen(addressBook, ({ value }) => seen.push(value?.join()), true);
  // The save of the first person ends only now, when the second is already signed in and
  // listening.
  saving.resolve('new home of first');
  await added;
  expect(await container.outcome(address(0))).toBe('home of second');
  // The set ignores how often a value came. Undefined stands for the time of loading, and anything
  // of the first person would be an extra entry.
  expect(new Set(seen)).toEqual(new Set([undefined, 'home of second']));
});

test('what was loaded while the session was being restored is kept, what was loaded for nobody is not', async () => {
  // The owner is fixed when the store is built, so it tells under which account that last
  // happened.
  const store = provider('store', () => ({ owner: container.read(authProvider).session?.accountId }), {
    keep: 'untilSignOut',
  });
  const firstScreenIs = (screen: FirstScreen) =>
    vi.waitFor(() => expect(container.read(firstScreenProvider)).toBe(screen));
  container.listen(addressBook, () => {});
  // The ref belongs to this one build of the address book, and its alive flag shows whether the
  // book has been reset since.
  const { ref: underTheSplash } = container.notifier(addressBook);
  signIn('first');
  await firstScreenIs('customerShell');
  expect(underTheSplash.alive).toBe(true);

  signIn(undefined);
  await nextFrame();
  await firstScreenIs('login');
  const { ref: onTheLoginPage } = container.notifier(addressBook);
  expect(container.read(store).owner).toBeUndefined();
  signIn('second');
  // Signing in from the login page resets only what is kept until sign-out: the store is built
  // anew for the second person, while the book lives on as long as that page is shown.
  expect(onTheLoginPage.alive).toBe(true);
  const opened = container.read(store);
  expect(opened.owner).toBe('second');
  await firstScreenIs('customerShell');
  expect(onTheLoginPage.alive).toBe(false);
  // Leaving the login page resets the book but passes over the store, which the new person may
  // already be using. It is still the same object.
  expect(container.read(store)).toBe(opened);
});

test('whoever was signed out elsewhere is told, once their own step is over', async () => {
  const navigator = container.notifier(routeStackProvider);
  const auth = container.notifier(authProvider);
  signIn('first');
  await nextFrame();
  // A busy auth state means that the person is in the middle of a step of their own, so the ending
  // reported next brings up no dialog.
  auth.state = { ...auth.state, isBusy: true };
  sessionEndings.emit();
  await nextFrame();
  expect(navigator.routes).toEqual([navigator.first]);

  // The new session sets the ended flag back to false. Otherwise the ending of the first one would
  // be announced now that nothing is busy.
  signIn('second');
  await nextFrame();
  expect(navigator.routes).toEqual([navigator.first]);
  sessionEndings.emit();
  await vi.waitFor(() => expect(navigator.top.name).toBe('confirm'));
});
