import { Notifier, notifier } from '#runtime/providers/index.ts';

export type CustomerTab = 'home' | 'workers' | 'discover' | 'messages' | 'profile';

/** The customer's selected tab. It outlives the shell, and others may change it. */
export class CustomerShellTabController extends Notifier<CustomerTab> {
  override build(): CustomerTab {
    return 'home';
  }

  select(tab: CustomerTab) {
    this.state = tab;
  }
}

export const customerShellTabProvider = notifier('customerShellTab', () => new CustomerShellTabController(), {
  keep: true,
});
