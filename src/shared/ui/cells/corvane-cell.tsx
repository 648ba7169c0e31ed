import { clsx } from 'clsx';
import type { ReactNode } from 'react';
import { CorvanePressable } from '../buttons/corvane-pressable.tsx';
import { CorvaneInsetDivider } from '../surfaces/corvane-divider.tsx';
import { CorvaneText } from '../text/corvane-text.tsx';
import styles from './corvane-cell.module.css';

interface CorvaneCellProps {
  title: ReactNode;
  subtitle?: ReactNode;
  leading?: ReactNode;
  /** What is shown at the end: a `CorvaneCellTrailing`, a switch. */
  trailing?: ReactNode;
  /** Makes the whole row a button. */
  onTap?: () => void;
  minHeight?: number;
  /** Draws a line beneath, `dividerIndent` from the start. */
  showDivider?: boolean;
  dividerIndent?: number;
  className?: string;
  testId?: string;
}

/** One row of a list: what it is about, and what there is to say about it. */
export function CorvaneCell({
  title,
  subtitle,
  leading,
  trailing,
  onTap,
  minHeight = 56,
  showDivider = false,
  dividerIndent = 0,
  className,
  testId,
}: CorvaneCellProps) {
  const content = (
    <>
      {leading}
      <span className={styles.texts}>
        <CorvaneText className={styles.title}>{title}</CorvaneText>
        {subtitle && <CorvaneText variant="secondary">{subtitle}</CorvaneText>}
      </span>
      {trailing}
    </>
  );
  const look = { className: clsx(styles.cell, className), style: { minHeight } };
  return (
    <>
      {onTap ? (
        <CorvanePressable {...look} onPressed={onTap} testId={testId}>
          {content}
        </CorvanePressable>
      ) : (
        <div {...look} data-testid={testId}>
          {content}
        </div>
      )}
      {showDivider && <CorvaneInsetDivider indent={dividerIndent} />}
    </>
  );
}
