import type { ReactNode } from 'react';
import styles from './corvane-page-state-scroll-view.module.css';

/** Lets an empty or failed page be pulled down to load again, like the list that would stand there. */
export function CorvanePageStateScrollView({ children }: { children: ReactNode }) {
  return (
    <div className={styles.view}>
      <div className={styles.content}>{children}</div>
    </div>
  );
}
