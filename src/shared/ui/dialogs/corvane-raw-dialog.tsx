import { clsx } from 'clsx';
import type { ReactNode } from 'react';
import styles from './corvane-raw-dialog.module.css';

interface CorvaneRawDialogProps {
  children: ReactNode;
  className?: string;
  testId?: string;
}

/** The white card of every dialog, for those that arrange its inside themselves. */
export function CorvaneRawDialog({ children, className, testId }: CorvaneRawDialogProps) {
  return (
    <div className={clsx(styles.card, className)} data-testid={testId}>
      {children}
    </div>
  );
}
