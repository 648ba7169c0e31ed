import { clsx } from 'clsx';
import styles from './corvane-checkbox.module.css';

interface CorvaneCheckboxProps {
  value: boolean;
  /** Without it the box is disabled. */
  onChanged?: (value: boolean) => void;
  /** What is agreed to, for those who can't see the text beside the box. */
  semanticLabel: string;
  testId?: string;
}

export function CorvaneCheckbox({ value, onChanged, semanticLabel, testId }: CorvaneCheckboxProps) {
  return (
    <input
      type="checkbox"
      className={styles.checkbox}
      checked={value}
      disabled={!onChanged}
      onChange={(event) => onChanged?.(event.target.checked)}
      aria-label={semanticLabel}
      data-testid={testId}
    />
  );
}

/** The same box in a row that takes the taps and says it aloud. */
export const CorvaneCheckboxMark = ({ value }: { value: boolean }) => (
  <span className={clsx(styles.checkbox, styles.mark)} data-checked={value} />
);
