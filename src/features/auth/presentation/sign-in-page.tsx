import { clsx } from 'clsx';
import type { ReactNode } from 'react';
import logo from '#assets/branding/corvane-login-logo.svg';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import styles from './sign-in-page.module.css';

interface SignInPageProps {
  /** The first one is the greeting, set apart from the rest. */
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

/** Greets the person at the top of the sign-in pages. */
export function LoginBrandHeader() {
  return (
    <header className={styles.header}>
      <img className={styles.logo} src={logo} alt="" width={72} height={72} />
      <CorvaneText as="h1" className={styles.welcome}>
        欢迎来到澜栖汇
      </CorvaneText>
      <CorvaneText as="p" className={styles.promise}>
        安心上门服务，让放松离你更近
      </CorvaneText>
    </header>
  );
}
