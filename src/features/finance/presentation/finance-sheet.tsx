/*
 * Gives money details their common look: a bottom sheet with this feature's class, and label and
 * value rows to fill it. Callers may list rows for values they don't have, since such a row
 * removes itself.
 */
import { clsx } from 'clsx';
import type { ReactNode } from 'react';
import { CorvaneBottomSheet, type CorvaneBottomSheetProps } from '#shared/ui/sheets/corvane-bottom-sheet.tsx';
import { CorvaneSelectableText } from '#shared/ui/text/corvane-text.tsx';
import styles from './finance-sheet.module.css';

/** Tells everything about one movement of money. */
export const FinanceSheet = (props: Pick<CorvaneBottomSheetProps, 'title' | 'trailing' | 'children'>) => (
  <CorvaneBottomSheet {...props} className={styles.sheet} />
);

interface DetailRowProps {
  label: string;
  /** A row without a value is left out. */
  value: ReactNode;
  isEmphasized?: boolean;
}

export function DetailRow({ label, value, isEmphasized = false }: DetailRowProps) {
  // Only undefined and the empty string drop the row; a 0 would still be shown.
  if (value === undefined || value === '') return null;
  return (
    <div className={clsx(styles.row, isEmphasized && styles.emphasized)}>
      <span className={styles.label}>{label}</span>
      <CorvaneSelectableText className={styles.value}>{value}</CorvaneSelectableText>
    </div>
  );
}
