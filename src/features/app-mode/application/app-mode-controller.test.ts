/*
 * Tests how the app switches between customer and technician mode, with the real controller in a
 * fresh container and fakes for sign-in, profile and storage. `signIn` changes the account by
 * writing the auth state directly, and `stored` stands in for the saved preferences, one mode per
 * account. The tests wait for `mode()` before acting, so that the first mode has been settled.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { SignedIn } from '#api/deferred-endpoint.ts';
import { workerProfileRepositoryProvider } from '#api/endpoints.ts';
import { WorkerOnboardingModel } from '#api/worker-onboarding-models.ts';
import type { WorkerProfileApi } from '#api/worker-profile-api.ts';
import { WorkerProfileModel } from '#api/worker-profile-models.ts';
import type { AuthRepository } from '#features/auth/domain/auth-repository.ts';
import { authProvider, authRepositoryProvider } from '#features/auth/providers.ts';
import { pendingAnswer } from '#runtime/async/testing/pending-answer.ts';
import { Container, override } from '#runtime/providers/index.ts';
import type { AppMode } from '#shared/application/app-mode.ts';
import { customerShellTabProvider } from '#shared/application/shell-tabs.ts';
import { appModePreferenceStoreProvider } from '../data/app-mode-preference-store.ts';
import { type AppModeController, appModeProvider } from './app-mode-controller.ts';

const profile = (applicationStatus: string) => WorkerProfileModel.fromJson({ applicationStatus });
const everythingDone = WorkerOnboardingModel.fromJson({
  receivingChannelsReady: true,
  commitmentVideo: { status: 'APPROVED' },
});

const getProfile = vi.fn<SignedIn<WorkerProfileApi>['getProfile']>();
let stored: Map<string, AppMode>;
let container: Container;
let controller: AppModeController;

function signIn(accountId: string | undefined) {
  const session = accountId
    ? { accountId, cancellationBlocked: false, cancellationRevoked: false }
    : undefined;
  const status = session ? 'authenticated' : 'unauthenticated';
  container.notifier(authProvider).state = { status, isBusy: false, session };
}

/**
 * Waits for the mode to settle, which is needed after each `signIn`, since the stored preference
 * is read asynchronously.
 */
const mode = () => container.outcome(appModeProvider);

beforeEach(() => {
  // The mock is shared by all tests, so the reset clears earlier answers and the call count that
  // `toHaveBeenCalledOnce` relies on.
  getProfile.mockReset().mockResolvedValue(profile('APPROVED'));
  stored = new Map();
  container = new Container([
    override(authRepositoryProvider, {
      // Never settles, so restoring a session can't overwrite the state that `signIn` sets.
      restoreSession: () => new Promise(() => {}),
    } as unknown as AuthRepository),
    override(workerProfileRepositoryProvider, {
      getProfile,
      getOnboarding: async () => everythingDone,
    } as unknown as SignedIn<WorkerProfileApi>),
    override(appModePreferenceStoreProvider, {
      read: async (accountId) => stored.get(accountId),
      write: async (accountId, mode) => void stored.set(accountId, mode),
    }),
  ]);
  signIn('technician');
  // Keeps the provider listened to for the whole test, and not just while `mode()` waits.
  container.listen(appModeProvider, () => {});
  controller = container.notifier(appModeProvider);
});
afterEach(() => container.dispose());

test('each account is found in the mode in which it was left', async () => {
  await mode();
  expect(await controller.select('worker')).toBe(true);
  signIn('customer');
  expect(await mode()).toBe('customer');
  signIn('technician');
  expect(await mode()).toBe('worker');
  signIn(undefined);
  expect(await mode()).toBe('customer');
});

test('a technician who may not work any more becomes a customer', async () => {
  await mode();
  await controller.select('worker');
  // Moves away from the home tab first, as the last check would otherwise prove nothing.
  container.notifier(customerShellTabProvider).select('profile');
  // The first switch was made with an approved profile, so the refusal below shows that selecting
  // the mode asks for the profile again.
  getProfile.mockResolvedValue(profile('REJECTED'));
  expect(await controller.select('worker')).toBe(false);
  expect(await mode()).toBe('customer');
  expect(stored.get('technician')).toBe('customer');
  expect(container.read(customerShellTabProvider)).toBe('home');
});

test('two taps ask for the profile once, and fail together at its first failure', async () => {
  await mode();
  getProfile.mockRejectedValue(new Error('offline'));
  // Both calls are made before anything is awaited, so the second finds the first still waiting
  // for the profile.
  const taps = [controller.select('worker'), controller.select('worker')];
  expect((await Promise.allSettled(taps)).map(({ status }) => status)).toEqual(['rejected', 'rejected']);
  expect(getProfile).toHaveBeenCalledOnce();
  expect(await mode()).toBe('customer');
});

// The actions are functions because `controller` is not set until `beforeEach` has run, after this
// table is built.
test.each([
  ['the person prefers to stay a customer', () => controller.select('customer')],
  ['they sign out', () => signIn(undefined)],
  ['somebody else signs in', () => signIn('customer')],
])('a switch that waits for the profile gives up when %s', async (_, overtake) => {
  await mode();
  const answer = pendingAnswer<ReturnType<typeof profile>>();
  getProfile.mockReturnValue(answer.promise);
  const switching = controller.select('worker');
  await overtake();
  // The profile is a good one, so a `false` from the switch can come from nothing but the action
  // that overtook it.
  answer.resolve(profile('APPROVED'));
  expect(await switching).toBe(false);
  expect(await mode()).toBe('customer');
  // Looks through the modes of all accounts, since a late write could land under the new account
  // as well as the old one.
  expect([...stored.values()]).not.toContain('worker');
});

test('a mode that cannot be stored is not entered', async () => {
  await mode();
  // Replaces `write` on this container's own store object; the next test gets a new one from
  // `beforeEach`.
  vi.spyOn(container.read(appModePreferenceStoreProvider), 'write').mockRejectedValue(new Error('disk full'));
  await expect(controller.select('worker')).rejects.toThrow('disk full');
  expect(await mode()).toBe('customer');
});
