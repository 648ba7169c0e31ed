import { clsx } from 'clsx';
import type { ReactNode } from 'react';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import styles from './sign-in-page.module.css';

interface SignInPageProps {
  /** The first one greets the person and stands apart from the rest. */
  children: ReactNode;
  /** May set `--top`, the room above the greeting, and `--gap`, the room beneath it. */
  className?: string;
}

/** The frame of all sign-in pages: one column in the upper middle of the screen. */
export function SignInPage({ children, className }: SignInPageProps) {
  return (
    <CorvanePage
      appBar={<CorvaneAppBar className={styles.bar} />}
      backgroundColor="surface"
      className={styles.content}
    >
      <div className={clsx(styles.column, className)}>{children}</div>
    </CorvanePage>
  );
}
