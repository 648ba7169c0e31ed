import type { ReactNode } from 'react';
import { CorvaneDisclosureArrow } from '../surfaces/corvane-disclosure-arrow.tsx';
import { CorvaneText } from '../text/corvane-text.tsx';
import styles from './corvane-cell.module.css';

interface CorvaneCellTrailingProps {
  /** A text is drawn grey and cut to fit; anything else as it is. */
  value?: ReactNode;
  showArrow?: boolean;
}

/** The end of a cell: its value, and an arrow where it opens something. */
export function CorvaneCellTrailing({ value, showArrow = false }: CorvaneCellTrailingProps) {
  return (
    <span className={styles.trailing}>
      {typeof value === 'string'
        ? value.trim() && (
            <CorvaneText maxLines={1} className={styles.valueText}>
              {value}
            </CorvaneText>
          )
        : value && <span className={styles.value}>{value}</span>}
      {showArrow && <CorvaneDisclosureArrow />}
    </span>
  );
}
