import { clsx } from 'clsx';
import type { ReactNode } from 'react';
import { cssColor } from '../theme/color.ts';
import styles from './corvane-status.module.css';
import { type CorvaneStatusTone, corvaneStatusToneColors } from './status-tone.ts';

interface CorvaneStatusTextProps {
  text: string;
  tone: CorvaneStatusTone;
  /** What runs beside the status, such as a countdown. */
  trailing?: ReactNode;
  className?: string;
}

/** The status of something as a line of text. */
export function CorvaneStatusText({ text, tone, trailing, className }: CorvaneStatusTextProps) {
  return (
    <span
      className={clsx(styles.text, className)}
      style={{ color: cssColor(corvaneStatusToneColors[tone].foreground) }}
      role="img"
      aria-label={`状态：${text}`}
    >
      {text}
      {trailing && (
        <>
          {' · '}
          <span className={styles.trailing} data-testid="order-status-trailing">
            {trailing}
          </span>
        </>
      )}
    </span>
  );
}
