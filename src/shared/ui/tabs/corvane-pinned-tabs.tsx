import { type ReactNode, useLayoutEffect, useRef } from 'react';
import { CorvaneRefresh } from '../lists/corvane-refresh.tsx';
import styles from './corvane-pinned-tabs.module.css';
import { CorvaneTabPages } from './corvane-tab-pages.tsx';
import { shareScrolling } from './share-scrolling.ts';
import type { TabController } from './tab-controller.ts';

interface CorvanePinnedTabsProps {
  tabs: TabController;
  /** Scrolls away. */
  header: ReactNode;
  /** Stays at the top while the pages scroll below it: the tab bar. */
  bar: ReactNode;
  /** They don't scroll by themselves: `CorvaneListContent`, for example. */
  pages: readonly ReactNode[];
  onRefresh: () => Promise<unknown>;
  testId?: string;
}

/** Tabs below a header that scrolls away with them. Every page keeps its own place. */
export function CorvanePinnedTabs({ tabs, header, bar, pages, onRefresh, testId }: CorvanePinnedTabsProps) {
  const content = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    if (content.current) return shareScrolling(tabs, content.current);
  }, [tabs]);
  return (
    <CorvaneRefresh
      onRefresh={onRefresh}
      clamping
      builder={(scroller) => (
        <div ref={scroller} className={styles.scroller} data-testid={testId}>
          <div ref={content}>
            <div>{header}</div>
            <div className={styles.tabs}>
              <div className={styles.bar}>{bar}</div>
              <CorvaneTabPages tabs={tabs} pages={pages} className={styles.pages} />
            </div>
          </div>
        </div>
      )}
    />
  );
}
