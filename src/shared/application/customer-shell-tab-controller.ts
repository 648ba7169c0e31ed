import { Notifier, notifier } from '#runtime/providers/index.ts';
import { customerRefreshesProvider } from './feature-slots.ts';
import type { CustomerTab } from './shell-tabs.ts';

/** The customer's selected tab. It outlives the shell, and others may change it. */
export class CustomerShellTabController extends Notifier<CustomerTab> {
  override build(): CustomerTab {
    return 'home';
  }

  select(tab: CustomerTab) {
    this.state = tab;
  }

  /** What a tap on the tab does, also when it is selected already. */
  openTab(tab: CustomerTab) {
    for (const { tabs } of this.ref.read(customerRefreshesProvider)) tabs?.[tab]?.();
    this.select(tab);
  }
}

export const customerShellTabProvider = notifier('customerShellTab', () => new CustomerShellTabController(), {
  keep: true,
});
