import type { ComponentProps, ReactNode } from 'react';
import { CorvaneButton } from '../buttons/corvane-button.tsx';
import styles from './corvane-bottom-action-bar.module.css';

/** Stays at the bottom of a page and holds its main action. */
export function CorvaneBottomActionBar({ children }: { children: ReactNode }) {
  return <footer className={styles.bar}>{children}</footer>;
}

/** The same with a single button across the page. */
export const CorvaneBottomButton = (
  button: Pick<ComponentProps<typeof CorvaneButton>, 'label' | 'loading' | 'onPressed' | 'testId'>,
) => (
  <CorvaneBottomActionBar>
    <CorvaneButton size="large" expand {...button} />
  </CorvaneBottomActionBar>
);
