import type { ReactNode } from 'react';
import styles from './corvane-alert-dialog.module.css';
import { CorvaneRawDialog } from './corvane-raw-dialog.tsx';
import { DialogTitle } from './dialog-title.tsx';

interface CorvaneAlertDialogProps {
  icon?: ReactNode;
  title: string;
  /** Scrolls when it is longer than the screen. */
  children: ReactNode;
  actions: ReactNode;
  testId?: string;
}

/** A notice: what happened and what can be done about it. */
export function CorvaneAlertDialog({ icon, title, children, actions, testId }: CorvaneAlertDialogProps) {
  return (
    <CorvaneRawDialog className={styles.dialog} testId={testId}>
      {icon && <div className={styles.icon}>{icon}</div>}
      <DialogTitle className={styles.title}>{title}</DialogTitle>
      <div className={styles.content}>{children}</div>
      <div className={styles.actions}>{actions}</div>
    </CorvaneRawDialog>
  );
}
