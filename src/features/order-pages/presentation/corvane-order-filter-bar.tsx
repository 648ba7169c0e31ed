import { CorvaneBadge } from '#shared/ui/account/corvane-badge.tsx';
import { CorvaneTabBar } from '#shared/ui/tabs/corvane-tab-bar.tsx';
import type { TabController } from '#shared/ui/tabs/tab-controller.ts';
import styles from './corvane-order-filter-bar.module.css';

export interface CorvaneOrderFilterOption {
  readonly label: string;
  /** How many orders wait there; none shows no number. */
  readonly count?: number;
}

interface CorvaneOrderFilterBarProps {
  tabs: TabController;
  options: readonly CorvaneOrderFilterOption[];
}

/** The tabs above lists of orders. The first stays in sight while the others scroll away below it. */
export const CorvaneOrderFilterBar = ({ tabs, options }: CorvaneOrderFilterBarProps) => (
  <CorvaneTabBar
    tabs={tabs}
    pinsFirst
    lineWidth={20}
    className={styles.bar}
    labels={options.map(({ label, count = 0 }) =>
      count > 0 ? (
        <CorvaneBadge key={label} count={count}>
          <span className={styles.counted}>{label}</span>
        </CorvaneBadge>
      ) : (
        label
      ),
    )}
  />
);
