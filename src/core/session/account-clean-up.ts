import type { SecureStorage } from '#platform/secure-storage/index.ts';
import { type SignOutStep, tryAll } from './sign-out-steps.ts';

const key = 'auth.leavingAccount';

/** Removes what the device keeps for an account whose session has ended. */
export class AccountCleanUp {
  private readonly storage: SecureStorage;
  private readonly steps: readonly SignOutStep[];

  constructor(storage: SecureStorage, steps: readonly SignOutStep[]) {
    this.storage = storage;
    this.steps = steps;
  }

  /** Announces a `run` that comes a while after the session has gone: the app may be closed before that. */
  async plan(accountId: string): Promise<void> {
    await this.storage.write(key, accountId).catch(report);
  }

  async run(accountId: string): Promise<void> {
    await tryAll(
      this.steps.map(
        ({ clearAccount }) =>
          () =>
            clearAccount?.(accountId),
      ),
    );
    await this.storage.delete(key);
  }

  /** Makes up for what was planned and not done, or failed. */
  async finish(): Promise<void> {
    try {
      const accountId = await this.storage.read(key);
      if (accountId !== undefined) await this.run(accountId);
    } catch (error) {
      report(error);
    }
  }
}

const report = (error: unknown) => console.warn('Data of an account may stay behind', error);
