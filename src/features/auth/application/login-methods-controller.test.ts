import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { LoginProviderAvailability } from '#api/auth-models.ts';
import { ApiConnectionException, ApiResponseException } from '#api/client/errors.ts';
import { networkRecoveryEventsProvider } from '#core/network/network-recovery.ts';
import { pendingAnswer } from '#runtime/async/testing/pending-answer.ts';
import { Container, override } from '#runtime/providers/index.ts';
import { type AuthRepository, authRepositoryProvider } from '../domain/auth-repository.ts';
import { type LoginMethodsController, loginMethodsProvider } from './login-methods-controller.ts';

const offered: LoginProviderAvailability = { carrier: true, sms: true, wechat: false, apple: false };
const loginProviders = vi.fn<AuthRepository['loginProviders']>();
let container: Container;
let methods: LoginMethodsController;
let leavePage: () => void;
let networkRecovers: () => void;

/** Opens the login page. */
function open() {
  leavePage = container.listen(loginMethodsProvider, () => {});
  methods = container.notifier(loginMethodsProvider);
}

const wait = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds);

beforeEach(() => {
  vi.useFakeTimers();
  loginProviders.mockReset();
  const repository = { loginProviders, restoreSession: async () => undefined };
  container = new Container([
    override(authRepositoryProvider, repository as unknown as AuthRepository),
    override(networkRecoveryEventsProvider, (listener) => {
      networkRecovers = listener;
      return () => {};
    }),
  ]);
});
afterEach(() => {
  container.dispose();
  vi.useRealTimers();
});

test('a lost connection is tried again after 2 and 4 s, then when the network or the person returns', async () => {
  loginProviders.mockRejectedValue(new ApiConnectionException());
  open();
  await wait(0);
  expect(methods.state).toEqual({ failed: true, initiallyFailed: true, loading: false });
  await wait(2_000);
  expect(loginProviders).toHaveBeenCalledTimes(2);
  await wait(4_000);
  expect(loginProviders).toHaveBeenCalledTimes(3);
  await wait(60_000);
  expect(loginProviders).toHaveBeenCalledTimes(3);

  methods.resume();
  await wait(2_000);
  expect(loginProviders).toHaveBeenCalledTimes(5);
  loginProviders.mockResolvedValue(offered);
  networkRecovers();
  await wait(0);
  expect(methods.state).toEqual({
    configuration: offered,
    failed: false,
    initiallyFailed: true,
    loading: false,
  });
  await wait(60_000);
  expect(loginProviders).toHaveBeenCalledTimes(6);
});

test('a later failure keeps what the backend offered; an answer that does not read is not tried again', async () => {
  loginProviders.mockResolvedValueOnce(offered).mockRejectedValue(new ApiResponseException());
  open();
  await wait(0);
  expect(await methods.load()).toBe(false);
  expect(methods.state).toMatchObject({ configuration: offered, failed: true, initiallyFailed: false });
  await wait(60_000);
  expect(loginProviders).toHaveBeenCalledTimes(2);
});

test('a network that returns during a load matters only if that load fails', async () => {
  let running = pendingAnswer<LoginProviderAvailability>();
  loginProviders.mockImplementation(() => running.promise);
  open();
  await wait(0);
  networkRecovers();
  const failed = running;
  running = pendingAnswer();
  failed.reject(new ApiResponseException());
  await wait(0);
  expect(loginProviders).toHaveBeenCalledTimes(2);
  networkRecovers();
  running.resolve(offered);
  await wait(60_000);
  expect(loginProviders).toHaveBeenCalledTimes(2);
});

test('nothing is tried again once the page has gone', async () => {
  loginProviders.mockRejectedValue(new ApiConnectionException());
  open();
  await wait(0);
  const { ref } = methods;
  leavePage();
  // It goes with one of the next pictures, and the clock below would leave them out.
  await vi.waitFor(() => expect(ref.alive).toBe(false));
  await wait(60_000);
  expect(loginProviders).toHaveBeenCalledOnce();
});

test('a rebuild during a load begins one of its own', async () => {
  const overtaken = pendingAnswer<LoginProviderAvailability>();
  loginProviders.mockReturnValueOnce(overtaken.promise).mockResolvedValue(offered);
  open();
  await wait(0);
  container.invalidate(loginMethodsProvider);
  await wait(0);
  overtaken.resolve({ ...offered, sms: false });
  await wait(0);
  expect(methods.state).toEqual({
    configuration: offered,
    failed: false,
    initiallyFailed: false,
    loading: false,
  });
});
