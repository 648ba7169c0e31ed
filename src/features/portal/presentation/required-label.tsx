import type { ReactNode } from 'react';
import styles from './required-label.module.css';

/** Heads a field that must be filled in. */
export const RequiredLabel = ({ children }: { children: ReactNode }) => (
  <h2 className={styles.label}>{children}</h2>
);
