import { Notifier, notifier, type Slot } from '#runtime/providers/index.ts';
import { customerRefreshesProvider, type ShellRefreshes, workerRefreshesProvider } from './feature-slots.ts';

/** The tabs of the customer's shell. */
export type CustomerTab = 'home' | 'workers' | 'discover' | 'messages' | 'profile';

/** The tabs of the technician's shell. */
export type WorkerTab = 'workbench' | 'orders' | 'messages' | 'profile';

/** The selected tab of a shell, which others may change. */
class ShellTabController<Tab extends string> extends Notifier<Tab> {
  readonly #first: Tab;
  readonly #refreshes: Slot<ShellRefreshes<Tab>>;

  constructor(first: Tab, refreshes: Slot<ShellRefreshes<Tab>>) {
    super();
    this.#first = first;
    this.#refreshes = refreshes;
  }

  override build(): Tab {
    return this.#first;
  }

  select(tab: Tab) {
    this.state = tab;
  }

  /** What a tap on the tab does, also when it is selected already. */
  openTab(tab: Tab) {
    for (const { tabs } of this.ref.read(this.#refreshes)) tabs?.[tab]?.();
    this.select(tab);
  }
}

/** The customer's selected tab. It outlives the shell. */
export const customerShellTabProvider = notifier(
  'customerShellTab',
  () => new ShellTabController<CustomerTab>('home', customerRefreshesProvider),
  { keep: true },
);

/** The technician's selected tab, for as long as their shell shows. */
export const workerShellTabProvider = notifier(
  'workerShellTab',
  () => new ShellTabController<WorkerTab>('workbench', workerRefreshesProvider),
);
