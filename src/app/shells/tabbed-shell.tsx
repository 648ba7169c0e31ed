import { useEffect } from 'react';
import { CorvaneBottomNavigationBar } from '#shared/ui/navigation-bar/corvane-bottom-navigation-bar.tsx';
import { TabContent } from '#shared/ui/tabs/tab-content.tsx';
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
        <div key={id} className={styles.page} inert={index !== shownIndex}>
          <TabContent isInView={index === shownIndex}>{page}</TabContent>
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
