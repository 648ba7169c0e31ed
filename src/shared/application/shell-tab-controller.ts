import { Notifier, type Slot } from '#runtime/providers/index.ts';
import type { ShellRefreshes } from './feature-slots.ts';

/** The selected tab of a shell, which others may change. */
export class ShellTabController<Tab extends string> extends Notifier<Tab> {
  private readonly first: Tab;
  private readonly refreshes: Slot<ShellRefreshes<Tab>>;

  constructor(first: Tab, refreshes: Slot<ShellRefreshes<Tab>>) {
    super();
    this.first = first;
    this.refreshes = refreshes;
  }

  override build(): Tab {
    return this.first;
  }

  select(tab: Tab) {
    this.state = tab;
  }

  /** What a tap on the tab does, also when it is selected already. */
  openTab(tab: Tab) {
    for (const { tabs } of this.ref.read(this.refreshes)) tabs?.[tab]?.();
    this.select(tab);
  }
}
