import { provider } from '#runtime/providers/index.ts';

/** Lets the backend know which device and which version of the app an account uses. */
export interface AccountDeviceLifecycle {
  /** Reports, unless that was done in the last minutes. Never fails: the next call tries again. */
  activate(accountId: string): Promise<void>;
  /** Stops reporting until the next `activate`. */
  suspend(): void;
}

export const accountDeviceLifecycleProvider = provider<AccountDeviceLifecycle>(
  'accountDeviceLifecycle',
  () => ({ activate: async () => {}, suspend: () => {} }),
  { keep: true },
);
