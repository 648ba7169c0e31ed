import { clsx } from 'clsx';
import { type ReactNode, useSyncExternalStore } from 'react';
import styles from './corvane-tab-pages.module.css';
import { TabContent } from './tab-content.tsx';
import { type TabController, useSelectedTab } from './tab-controller.ts';

interface CorvaneTabPagesProps {
  tabs: TabController;
  /** One for each tab, made when it is first seen. */
  pages: readonly ReactNode[];
  className?: string;
  testId?: string;
}

/**
 * The pages of some tabs, side by side, to be swiped from one to the next. They fill the height that they are given;
 * each scrolls by itself and keeps its place.
 *
 * ```tsx
 * const tabs = useTabController();
 * <CorvaneTabBar tabs={tabs} labels={['可使用', '已使用', '已失效']} />
 * <CorvaneTabPages tabs={tabs} pages={[<Usable />, <Used />, <Expired />]} />
 * ```
 */
export function CorvaneTabPages({ tabs, pages, className, testId }: CorvaneTabPagesProps) {
  return (
    <div ref={tabs.attach} className={clsx(styles.pages, className)} data-testid={testId}>
      {pages.map((page, tab) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the place of a page says which tab it belongs to
        <Page key={tab} tabs={tabs} tab={tab}>
          {page}
        </Page>
      ))}
    </div>
  );
}

function Page({ tabs, tab, children }: { tabs: TabController; tab: number; children: ReactNode }) {
  const isSelected = useSelectedTab(tabs) === tab;
  const isInView = useSyncExternalStore(tabs.subscribe, () => tabs.isInView(tab));
  return (
    <div className={styles.page} inert={!isSelected} role="tabpanel">
      <TabContent isInView={isInView}>{children}</TabContent>
    </div>
  );
}
