import { withTimeLimit } from '#core/errors/time-limit.ts';
import type { SecureStorage } from '#platform/secure-storage/index.ts';
import { SerialQueue } from '#runtime/async/serial-queue.ts';
import { port, slot } from '#runtime/providers/index.ts';

/**
 * For whoever was signed out elsewhere: leads to the login page. It never fails: in the rare case that the person has to
 * stay signed in, the app's root shows why.
 */
export const signInAgainProvider = port<() => Promise<void>>('signInAgainProvider');

/**
 * What a feature does when a session ends. Whoever keeps something for an account adds a step; a failed one stops no
 * other.
 */
export interface SignOutStep {
  /** Runs first at a sign-out: stops what the feature does for the account by itself. */
  readonly suspend?: () => unknown;
  /**
   * Informs the backend about a sign-out, while it still accepts the access token. What couldn't be sent is tried again
   * later, when somebody else may be signed in.
   */
  readonly beforeLogout?: (accessToken: string) => unknown;
  /** Removes what nobody would miss, however the session ended. */
  readonly closeAccount?: (accountId: string) => unknown;
  /** Fetches the code that `clearAccount` needs, if the start goes without it. */
  readonly loadCode?: () => unknown;
  /** Removes the account's data from the device, once all is closed; see `AccountCleanUp` for when. */
  readonly clearAccount?: (accountId: string) => unknown;
}

export const signOutStepsProvider = slot<SignOutStep>('signOutSteps', { keep: true });

/**
 * Whether somebody has signed out, closed the account or set a new password, or only has to sign in again, since the
 * backend has ended the session.
 */
export type Departure = 'forGood' | 'toSignInAgain';

/** Runs all steps one after another, then throws the first failure. */
export async function tryAll(steps: readonly (() => unknown)[]): Promise<void> {
  const failures: unknown[] = [];
  for (const step of steps) {
    try {
      await step();
    } catch (error) {
      failures.push(error);
    }
  }
  if (failures.length > 0) throw failures[0];
}

const key = 'auth.leavingAccount';

/** A device or a network that hangs keeps nobody in or out. The next start tries again. */
const longestFinishMs = 5_000;

/**
 * Removes what the device keeps for accounts whose sessions have ended.
 *
 * Whoever leaves for good leaves nothing behind. Whoever has to sign in again may have written what exists nowhere else: it
 * stays, as encrypted as it was, until the next sign-in or the next start of the app. Only a sign-in of the same person
 * keeps it then, since others may hold the phone.
 */
export class AccountCleanUp {
  readonly #storage: SecureStorage;
  readonly #steps: readonly SignOutStep[];
  readonly #notes = new SerialQueue();
  /** Whose data stays: who is signed in, or has to sign in again. */
  #keptId?: string | undefined;

  constructor(storage: SecureStorage, steps: readonly SignOutStep[]) {
    this.#storage = storage;
    // What waits for its code comes last, and holds up nothing else.
    this.#steps = [...steps.filter(({ loadCode }) => !loadCode), ...steps.filter(({ loadCode }) => loadCode)];
  }

  /** Notes down that the account's data has to go, in case the app is closed before that. */
  async plan(accountId: string): Promise<void> {
    await this.#note((planned) => [...planned.filter((id) => id !== accountId), accountId]).catch(report);
  }

  async run(accountId: string, departure: Departure): Promise<void> {
    // What isn't noted down could stay for good.
    const mayReturn = departure === 'toSignInAgain' && (await this.#isPlanned(accountId));
    this.#keptId = mayReturn ? accountId : undefined;
    await withTimeLimit(longestFinishMs, mayReturn ? this.#close(accountId) : this.#remove(accountId));
  }

  /** Removes what others have left, at each start and sign-in, also what couldn't be removed before. */
  async finish(signedInId: string | undefined): Promise<void> {
    this.#keptId = signedInId ?? this.#keptId;
    try {
      const left = (await this.#planned()).filter((accountId) => accountId !== this.#keptId);
      await withTimeLimit(longestFinishMs, tryAll(left.map((accountId) => () => this.#remove(accountId))));
    } catch (error) {
      report(error);
    }
  }

  async #remove(accountId: string): Promise<void> {
    await tryAll([
      () => this.#close(accountId),
      ...this.#steps.map((step) => async () => {
        await step.loadCode?.();
        // What hung has kept nobody from signing in again meanwhile.
        if (accountId !== this.#keptId) return step.clearAccount?.(accountId);
      }),
    ]);
    await this.#note((planned) => planned.filter((id) => id !== accountId));
  }

  #close(accountId: string) {
    return tryAll(this.#steps.map((step) => () => step.closeAccount?.(accountId)));
  }

  #isPlanned(accountId: string): Promise<boolean> {
    return this.#planned().then(
      (planned) => planned.includes(accountId),
      () => false,
    );
  }

  /** A line for each account. */
  async #planned(): Promise<readonly string[]> {
    return (await this.#storage.read(key))?.split('\n') ?? [];
  }

  #note(change: (planned: readonly string[]) => readonly string[]): Promise<void> {
    return this.#notes.run(async () => {
      const planned = change(await this.#planned());
      await (planned.length > 0 ? this.#storage.write(key, planned.join('\n')) : this.#storage.delete(key));
    });
  }
}

const report = (error: unknown) => console.warn('Data of an account may stay behind', error);
