import type { ReactNode } from 'react';
import styles from './corvane-badge.module.css';

/** Puts a number on the upper corner of what it lies around; none when there is nothing to count. */
export function CorvaneBadge({ count, children }: { count: number; children: ReactNode }) {
  return (
    <span className={styles.anchor}>
      {children}
      {count > 0 && <span className={styles.badge}>{count < 100 ? count : '99+'}</span>}
    </span>
  );
}
