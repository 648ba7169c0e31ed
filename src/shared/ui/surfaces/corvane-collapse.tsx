import type { ReactNode } from 'react';
import { CorvaneIcon } from '../icons/corvane-icon.tsx';
import styles from './corvane-collapse.module.css';

/** A section that stays closed until it is asked for. */
export function CorvaneCollapse({ title, children }: { title: string; children: ReactNode }) {
  return (
    <details className={styles.collapse}>
      <summary className={styles.title}>
        {title}
        <CorvaneIcon icon="chevronDown" color="onSurfaceVariant" className={styles.arrow} />
      </summary>
      <div className={styles.content}>{children}</div>
    </details>
  );
}
