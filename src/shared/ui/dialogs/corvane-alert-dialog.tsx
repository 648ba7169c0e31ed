import type { ReactNode } from 'react';
import { useRoute } from '#runtime/navigation/index.ts';
import styles from './corvane-alert-dialog.module.css';
import { CorvaneRawDialog } from './corvane-raw-dialog.tsx';
import { DialogTitle } from './dialog-title.tsx';

interface CorvaneAlertDialogProps {
  icon?: ReactNode;
  title: string;
  /** Scrolls when it is longer than the screen. */
  children: ReactNode;
  actions: ReactNode;
  /** Why the last press led nowhere. It is shown right above the buttons, wherever the text is scrolled to. */
  errorText?: string | undefined;
  testId?: string;
}

/** A notice: what happened and what can be done about it. */
export function CorvaneAlertDialog({
  icon,
  title,
  children,
  actions,
  errorText,
  testId,
}: CorvaneAlertDialogProps) {
  return (
    <CorvaneRawDialog className={styles.dialog} testId={testId}>
      {icon && <div className={styles.icon}>{icon}</div>}
      <DialogTitle className={styles.title}>{title}</DialogTitle>
      <div id={useRoute().textId} className={styles.content}>
        {children}
      </div>
      {errorText && (
        <p className={styles.error} role="alert">
          {errorText}
        </p>
      )}
      <div className={styles.actions}>{actions}</div>
    </CorvaneRawDialog>
  );
}
