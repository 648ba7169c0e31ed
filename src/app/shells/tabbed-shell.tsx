import { type ReactNode, useEffect, useState } from 'react';
import { RouteBoundary } from '#runtime/navigation/index.ts';
import { ListenerActivity } from '#runtime/providers/index.ts';
import { CorvaneBottomNavigationBar } from '#shared/ui/navigation-bar/corvane-bottom-navigation-bar.tsx';
import type { ShownTab } from './shell-tab.ts';
import styles from './tabbed-shell.module.css';

interface TabbedShellProps<Id extends string> {
  /** The tabs that are there. The first one takes the place of a selected one that has gone. */
  tabs: readonly ShownTab<Id>[];
  selected: Id;
  /** Also for the tab that is selected already. */
  onSelected: (tab: Id) => void;
}

/** Tab pages above a navigation bar. A page is made when its tab first shows, and kept for as long as its tab is there. */
export function TabbedShell<Id extends string>({ tabs, selected, onSelected }: TabbedShellProps<Id>) {
  const selectedIndex = tabs.findIndex(({ id }) => id === selected);
  const shownIndex = Math.max(selectedIndex, 0);
  const substitute = selectedIndex < 0 ? tabs[0]?.id : undefined;
  useEffect(() => {
    if (substitute) onSelected(substitute);
  }, [substitute, onSelected]);
  return (
    <div className={styles.shell}>
      {tabs.map(({ id, page }, index) => (
        <TabPage key={id} shown={index === shownIndex}>
          {page}
        </TabPage>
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

function TabPage({ shown, children }: { shown: boolean; children: ReactNode }) {
  const [opened, setOpened] = useState(shown);
  useEffect(() => {
    if (shown) setOpened(true);
  }, [shown]);
  return (
    <div className={styles.page} inert={!shown}>
      <ListenerActivity active={shown}>
        {(shown || opened) && <RouteBoundary>{children}</RouteBoundary>}
      </ListenerActivity>
    </div>
  );
}
