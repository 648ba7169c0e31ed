import { slot } from '#runtime/providers/index.ts';

/**
 * What the end of a session takes along. Whoever keeps something for an account adds a step; each is tried, whatever
 * became of those before it.
 */
export interface SignOutStep {
  /** Done at a sign-out, while the backend still takes the access token. */
  readonly beforeLogout?: (accessToken: string) => unknown;
  /** Removes the account's data from the device, however its session ended. */
  readonly clearAccount?: (accountId: string) => unknown;
}

export const signOutStepsProvider = slot<SignOutStep>('signOutSteps', { keep: true });

/** Runs one step after another. In the end it fails with the first failure. */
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
