import type { ReactNode } from 'react';
import { CorvaneText } from '../text/corvane-text.tsx';
import { CorvaneFormCell, type CorvaneFormCellProps } from './corvane-form-cell.tsx';
import styles from './corvane-form-value-cell.module.css';

export interface CorvaneFormValueCellProps
  extends Pick<CorvaneFormCellProps, 'label' | 'required' | 'labelWidth'> {
  children: ReactNode;
  /** The unit of the value: "年". */
  suffixText?: string | undefined;
  /** Shown at the end: an arrow, a choice of two. */
  trailing?: ReactNode;
}

/** A row whose value may grow, by a message for example, while the label stays beside its first line. */
export function CorvaneFormValueCell({ children, suffixText, trailing, ...cell }: CorvaneFormValueCellProps) {
  return (
    <CorvaneFormCell {...cell} alignTop>
      <div className={styles.row}>
        <div className={styles.value}>{children}</div>
        {suffixText && <CorvaneText className={styles.suffix}>{suffixText}</CorvaneText>}
        {trailing && <div className={styles.trailing}>{trailing}</div>}
      </div>
    </CorvaneFormCell>
  );
}
