import type { ReactNode } from 'react';
import styles from './corvane-page-state-scroll-view.module.css';

/** Gives an empty or failed state the whole of a `CorvaneRefresh`, so that it can be pulled down like the list. */
export const CorvanePageStateScrollView = ({ children }: { children: ReactNode }) => (
  <div className={styles.view}>{children}</div>
);
