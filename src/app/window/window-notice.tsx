import type { ReactNode } from 'react';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import styles from './window-notice.module.css';

interface WindowNoticeProps {
  title: string;
  message: string;
  /** What the person can do about it. */
  children?: ReactNode;
}

/** Fills the window when the application can't run in it. */
export function WindowNotice({ title, message, children }: WindowNoticeProps) {
  return (
    <main className={styles.notice}>
      <CorvaneText as="h1" variant="pageTitle">
        {title}
      </CorvaneText>
      <CorvaneText as="p" className={styles.message}>
        {message}
      </CorvaneText>
      {children}
    </main>
  );
}
