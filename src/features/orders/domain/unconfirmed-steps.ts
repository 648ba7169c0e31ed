import { port } from '#runtime/providers/index.ts';

/** Keeps which steps an account has sent without learning what became of them, also when the app is killed. */
export interface UnconfirmedStepStore {
  read(accountId: string): Promise<readonly string[]>;
  write(accountId: string, steps: readonly string[]): Promise<void>;
  clear(accountId: string): Promise<void>;
}

export const unconfirmedStepStoreProvider = port<UnconfirmedStepStore>('UnconfirmedStepStore');
