import { clsx } from 'clsx';
import type { ReactNode } from 'react';
import { type Color, cssColor } from '../theme/color.ts';
import styles from './corvane-page.module.css';

interface CorvanePageProps {
  appBar?: ReactNode;
  /** Scrolls between the bars. */
  children: ReactNode;
  /** Stays at the bottom: a `CorvaneBottomActionBar`, an input. */
  bottomBar?: ReactNode;
  /** Floats above the content's lower end corner. */
  floating?: ReactNode;
  backgroundColor?: Color;
  /** For the scrolling part: its padding, or `overflow: hidden` where the content scrolls by itself. */
  className?: string;
}

/** The frame of a page: a bar above, a bar below, and what scrolls between them, clear of keyboard and notches. */
export function CorvanePage({
  appBar,
  children,
  bottomBar,
  floating,
  backgroundColor,
  className,
}: CorvanePageProps) {
  return (
    <div className={styles.page} style={{ '--page-ground': cssColor(backgroundColor) }}>
      {appBar}
      <div className={styles.middle}>
        <main className={clsx(styles.content, !bottomBar && styles.lowest, className)}>{children}</main>
        {floating && <div className={styles.floating}>{floating}</div>}
      </div>
      {bottomBar}
    </div>
  );
}
