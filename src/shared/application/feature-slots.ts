import { slot } from '#runtime/providers/index.ts';
import type { CustomerTab, WorkerTab } from './shell-tabs.ts';

/*
 * What the app's root and its shells need of any number of features. They fill these slots in
 * src/app/composition.
 */

/** What features read from the device before the first screen shows; each may take 300 ms at most. */
export const startupLoadsProvider = slot<() => Promise<unknown>>('startupLoads');

/** Tells whether messages are on this device alone, so that a sign-out would delete them. */
export const unsentMessagesProvider = slot<() => Promise<boolean>>('unsentMessages');

/** What a shell has a feature bring up to date. */
export interface ShellRefreshes<Tab extends string> {
  /** Each time the app returns to the foreground. */
  readonly resume?: () => void;
  /** Each time the tab is tapped. */
  readonly tabs?: { readonly [T in Tab]?: () => void };
}

/*
 * The shell keeps its slot alive exactly while it shows. So a feature's binding may also start there what only runs
 * meanwhile, such as a timer, and end it in `onDispose`.
 */
export const customerRefreshesProvider = slot<ShellRefreshes<CustomerTab>>('customerRefreshes');
export const workerRefreshesProvider = slot<ShellRefreshes<WorkerTab>>('workerRefreshes');
