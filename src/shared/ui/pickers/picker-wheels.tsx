import type { ReactNode } from 'react';
import styles from './picker-wheels.module.css';

/** Puts wheels side by side in the height that a picker sheet has left. */
export function PickerWheels({ gap = 10, children }: { gap?: number; children: ReactNode }) {
  return (
    <div className={styles.wheels} style={{ gap }}>
      {children}
    </div>
  );
}
