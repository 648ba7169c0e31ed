import { notifier } from '#runtime/providers/index.ts';
import { customerRefreshesProvider } from './feature-slots.ts';
import { ShellTabController } from './shell-tab-controller.ts';
import type { CustomerTab } from './shell-tabs.ts';

/** The customer's selected tab. It outlives the shell. */
export const customerShellTabProvider = notifier(
  'customerShellTab',
  () => new ShellTabController<CustomerTab>('home', customerRefreshesProvider),
  { keep: true },
);
