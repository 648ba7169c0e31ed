import type { ReactNode } from 'react';
import styles from './corvane-bottom-action-bar.module.css';

/** Stays at the bottom of a page and holds its main action. */
export function CorvaneBottomActionBar({ children }: { children: ReactNode }) {
  return <footer className={styles.bar}>{children}</footer>;
}
