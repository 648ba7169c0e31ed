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
  /** The content scrolls by itself, beneath the gesture bar: a list, or what can be pulled down. */
  scrollsInside?: boolean;
  /** For the part between the bars. */
  className?: string;
}

/** The frame of a page: a bar above, a bar below, and what scrolls between them, clear of keyboard and notches. */
export function CorvanePage({
  appBar,
  children,
  bottomBar,
  floating,
  backgroundColor,
  scrollsInside = false,
  className,
}: CorvanePageProps) {
  const room = scrollsInside ? styles.still : !bottomBar && styles.lowest;
  return (
    <div className={styles.page} style={{ '--page-ground': cssColor(backgroundColor) }}>
      {appBar}
      <div className={styles.middle}>
        <main className={clsx(styles.content, room, className)}>{children}</main>
        {floating && <div className={styles.floating}>{floating}</div>}
      </div>
      {bottomBar}
    </div>
  );
}
