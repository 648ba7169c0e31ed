import { clsx } from 'clsx';
import type { ReactNode } from 'react';
import { CorvaneText } from '../text/corvane-text.tsx';
import { CappedTextScale } from '../theme/text-scale.tsx';
import styles from './corvane-form-cell.module.css';
import { useFormLayout } from './form-layout.ts';

export interface CorvaneFormCellProps {
  label: string;
  /** The value part. */
  children: ReactNode;
  /** Marks the row as one that must be filled in. */
  required?: boolean | undefined;
  /** Where the form's label column doesn't fit: in pixels, or as CSS says it. */
  labelWidth?: number | string | undefined;
  /** Keeps the label level with the first line of a value that can grow. */
  alignTop?: boolean | undefined;
  className?: string | undefined;
}

/** A row of a form: its label, and whatever holds the value. The form decides how they stand. */
export function CorvaneFormCell({
  label,
  children,
  required = false,
  labelWidth,
  alignTop = false,
  className,
}: CorvaneFormCellProps) {
  const layout = useFormLayout();
  const mark = required && <span className={styles.mark}> *</span>;
  if (layout.direction === 'vertical') {
    return (
      <div className={clsx(styles.vertical, className)}>
        <CorvaneText as="div">
          {label}
          {mark}
        </CorvaneText>
        {children}
      </div>
    );
  }
  return (
    <CappedTextScale>
      <div className={clsx(styles.horizontal, alignTop && styles.alignTop, className)}>
        <div className={styles.label} style={{ width: labelWidth ?? layout.labelWidth }}>
          <CorvaneText maxLines={1}>{label}</CorvaneText>
          {mark}
        </div>
        <div className={styles.value}>{children}</div>
      </div>
    </CappedTextScale>
  );
}
