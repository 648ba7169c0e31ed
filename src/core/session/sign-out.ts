import type { SecureStorage } from '#platform/secure-storage/index.ts';
import { port, slot } from '#runtime/providers/index.ts';

/**
 * Ends the session. It never fails: in the rare case that the person has to stay signed in, the application's root
 * shows why.
 */
export const signOutProvider = port<() => Promise<void>>('signOutProvider');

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
  /** Removes the account's data from the device, however its session ended. */
  readonly clearAccount?: (accountId: string) => unknown;
}

export const signOutStepsProvider = slot<SignOutStep>('signOutSteps', { keep: true });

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

/** Removes what the device keeps for an account whose session has ended. */
export class AccountCleanUp {
  readonly #storage: SecureStorage;
  readonly #steps: readonly SignOutStep[];

  constructor(storage: SecureStorage, steps: readonly SignOutStep[]) {
    this.#storage = storage;
    this.#steps = steps;
  }

  /** Notes down that `run` must follow, in case the app is closed before that. */
  async plan(accountId: string): Promise<void> {
    await this.#storage.write(key, accountId).catch(report);
  }

  async run(accountId: string): Promise<void> {
    await tryAll(
      this.#steps.map(
        ({ clearAccount }) =>
          () =>
            clearAccount?.(accountId),
      ),
    );
    await this.#storage.delete(key);
  }

  /** Runs what was planned at an earlier start and not done, or failed. Who is signed in again keeps their data. */
  async finish(signedInId: string | undefined): Promise<void> {
    try {
      const accountId = await this.#storage.read(key);
      if (accountId !== undefined && accountId !== signedInId) await this.run(accountId);
    } catch (error) {
      report(error);
    }
  }
}

const report = (error: unknown) => console.warn('Data of an account may stay behind', error);
