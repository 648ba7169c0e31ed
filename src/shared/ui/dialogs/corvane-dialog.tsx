import type { ReactNode } from 'react';
import { useRoute } from '#runtime/navigation/index.ts';
import styles from './corvane-dialog.module.css';
import { CorvaneRawDialog } from './corvane-raw-dialog.tsx';
import { DialogTitle } from './dialog-title.tsx';

interface CorvaneDialogProps {
  title: string;
  children: ReactNode;
  /** Buttons, which share the width evenly. */
  actions: ReactNode;
}

/** A question or a short task: a title, a text and a row of buttons. */
export function CorvaneDialog({ title, children, actions }: CorvaneDialogProps) {
  return (
    <CorvaneRawDialog className={styles.dialog}>
      <DialogTitle className={styles.title}>{title}</DialogTitle>
      <div id={useRoute().textId} className={styles.content}>
        {children}
      </div>
      <div className={styles.actions}>{actions}</div>
    </CorvaneRawDialog>
  );
}
