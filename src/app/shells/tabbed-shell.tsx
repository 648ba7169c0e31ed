import { type ReactNode, useEffect } from 'react';
import type { ClientFeature } from '#api/client-feature-settings-models.ts';
import { clientFeatureEnabledProvider } from '#features/client-features/providers.ts';
import { lifecycle } from '#runtime/lifecycle.ts';
import { InnerRoute } from '#runtime/navigation/index.ts';
import { type PlainProvider, type Ref, type Slot, useProviders, useValue } from '#runtime/providers/index.ts';
import type { ShellRefreshes } from '#shared/application/feature-slots.ts';
import { CorvaneUnseenTitle } from '#shared/ui/bars/corvane-unseen-title.tsx';
import { CorvaneBottomNavigationBar } from '#shared/ui/navigation-bar/corvane-bottom-navigation-bar.tsx';
import type { NavigationIcon } from '#shared/ui/navigation-bar/navigation-icons.ts';
import { TabContent } from '#shared/ui/tabs/tab-content.tsx';
import styles from './tabbed-shell.module.css';

/** One tab of a shell, as it is declared. */
export interface ShellTab<Id extends string> {
  readonly id: Id;
  readonly label: string;
  readonly icon: NavigationIcon;
  readonly page: ReactNode;
  /** The tab is there only while the backend has this switched on. */
  readonly feature?: ClientFeature;
  /** The number on its icon. */
  readonly badge?: PlainProvider<number>;
}

type ShownTab<Id extends string> = ShellTab<Id> & { readonly badgeCount: number };

/** The tabs that are switched on, with their numbers. */
export const shownTabs = <Id extends string>(
  ref: Ref,
  tabs: readonly ShellTab<Id>[],
): readonly ShownTab<Id>[] =>
  tabs
    .filter(({ feature }) => !feature || ref.watch(clientFeatureEnabledProvider(feature)))
    .map((tab) => ({ ...tab, badgeCount: tab.badge ? ref.watch(tab.badge) : 0 }));

interface TabbedShellProps<Id extends string> {
  /** The first one is shown if the selected one isn't among them any more. */
  tabs: readonly ShownTab<Id>[];
  selected: Id;
  /** Also for the tab that is selected already. */
  onSelected: (tab: Id) => void;
}

/** Tab pages above a navigation bar. A page is created when its tab is first shown, and kept while the tab exists. */
export function TabbedShell<Id extends string>({ tabs, selected, onSelected }: TabbedShellProps<Id>) {
  const selectedIndex = tabs.findIndex(({ id }) => id === selected);
  const shownIndex = Math.max(selectedIndex, 0);
  const shown = tabs[shownIndex];
  const substitute = selectedIndex < 0 ? tabs[0]?.id : undefined;
  useEffect(() => {
    if (substitute) onSelected(substitute);
  }, [substitute, onSelected]);
  return (
    <div className={styles.shell}>
      {shown && <CorvaneUnseenTitle key={shown.id}>{shown.label}</CorvaneUnseenTitle>}
      {tabs.map(({ id, page }, index) => (
        <div key={id} className={styles.page} inert={index !== shownIndex}>
          <InnerRoute isInView={index === shownIndex}>
            <TabContent isInView={index === shownIndex}>{page}</TabContent>
          </InnerRoute>
        </div>
      ))}
      <CorvaneBottomNavigationBar
        className={styles.bar}
        destinations={tabs}
        selectedIndex={shownIndex}
        onDestinationSelected={(index) => {
          const tab = tabs[index];
          if (tab) onSelected(tab.id);
        }}
      />
    </div>
  );
}

/** Refreshes a shell when the person returns to the app. Its refreshes are kept alive as long as it is shown. */
export function useRefreshOnResume<Tab extends string>(refreshesProvider: Slot<ShellRefreshes<Tab>>) {
  const providers = useProviders();
  useValue(refreshesProvider);
  useEffect(
    () =>
      lifecycle.listen((state) => {
        if (state !== 'resumed') return;
        for (const { resume } of providers.read(refreshesProvider)) resume?.();
      }),
    [providers, refreshesProvider],
  );
}
