import type { LoginProviderAvailability } from '#api/auth-models.ts';
import { isUnanswered } from '#api/client/errors.ts';
import { networkRecoveryEventsProvider } from '#core/network/network-recovery.ts';
import { SingleFlight } from '#runtime/async/single-flight.ts';
import { Notifier, notifier } from '#runtime/providers/index.ts';
import { authProvider } from './auth-controller.ts';

interface LoginMethodsState {
  /** What the backend offers, as last loaded; a later failure keeps it. */
  readonly configuration?: LoginProviderAvailability;
  /** The last load failed. */
  readonly failed: boolean;
  /** The very first load failed. */
  readonly initiallyFailed: boolean;
  readonly loading: boolean;
}

const mostRetries = 2;
const retryStepMs = 2_000;

/** Which ways to sign in the backend offers; kept fresh while a screen shows them. */
export class LoginMethodsController extends Notifier<LoginMethodsState> {
  #loading = new SingleFlight<boolean>();
  #recoveryWanted = false;
  #retries = 0;
  #retryTimer?: ReturnType<typeof setTimeout>;

  override build(): LoginMethodsState {
    const { ref } = this;
    // A load of the build before won't publish anything: this one needs its own.
    this.#loading = new SingleFlight();
    this.#recoveryWanted = false;
    this.#retries = 0;
    ref.onDispose(ref.read(networkRecoveryEventsProvider)(() => this.#recover()));
    ref.onDispose(() => clearTimeout(this.#retryTimer));
    queueMicrotask(() => {
      if (ref.alive) void this.load();
    });
    return { failed: false, initiallyFailed: false, loading: true };
  }

  /** Returns whether it succeeded. */
  async load(): Promise<boolean> {
    const { ref } = this;
    const succeeded = await this.#loading.run(() => this.#fetch());
    if (ref.alive && this.#recoveryWanted) {
      this.#recoveryWanted = false;
      this.#loadIfFailed();
    }
    return succeeded;
  }

  /** The app is back in the foreground. */
  resume() {
    this.#retries = 0;
    this.#recover();
  }

  #recover() {
    if (this.#loading.running) this.#recoveryWanted = true;
    else this.#loadIfFailed();
  }

  #loadIfFailed() {
    if (this.ref.alive && this.state.failed) void this.load();
  }

  async #fetch(): Promise<boolean> {
    const { ref } = this;
    clearTimeout(this.#retryTimer);
    this.update({ loading: true, failed: false });
    try {
      const configuration = await ref.notifier(authProvider).loginProviders();
      if (!ref.alive) return false;
      this.#retries = 0;
      this.update({ configuration, loading: false });
      return true;
    } catch (error) {
      if (!ref.alive) return false;
      const initiallyFailed = this.state.initiallyFailed || !this.state.configuration;
      this.update({ failed: true, initiallyFailed, loading: false });
      if (isUnanswered(error)) this.#planRetry();
      return false;
    }
  }

  #planRetry() {
    if (this.#retries === mostRetries) return;
    this.#retries += 1;
    this.#retryTimer = setTimeout(() => this.#loadIfFailed(), this.#retries * retryStepMs);
  }
}

export const loginMethodsProvider = notifier('loginMethods', () => new LoginMethodsController());
