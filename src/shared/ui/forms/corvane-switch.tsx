import { clsx } from 'clsx';
import type { CSSProperties, ReactNode } from 'react';
import { CorvaneText } from '../text/corvane-text.tsx';
import styles from './corvane-switch.module.css';

interface CorvaneSwitchProps {
  /** Stands before the title, such as a `CorvaneSettingsIcon`. */
  leading?: ReactNode;
  title: string;
  subtitle?: string;
  value: boolean;
  /** Without it the row is disabled. */
  onChanged?: ((value: boolean) => void) | undefined;
  /** What the switch is called where the title says its state. */
  semanticLabel?: string;
  contentPadding?: CSSProperties['padding'];
  testId?: string;
}

/** A setting to switch on and off, by a tap anywhere on its row. */
export function CorvaneSwitch({
  leading,
  title,
  subtitle,
  value,
  onChanged,
  semanticLabel = title,
  contentPadding,
  testId,
}: CorvaneSwitchProps) {
  return (
    <label className={clsx(styles.row, leading && styles.led)} style={{ padding: contentPadding }}>
      {leading}
      <span className={styles.texts}>
        <CorvaneText as="div">{title}</CorvaneText>
        {subtitle && (
          <CorvaneText as="div" className={styles.subtitle}>
            {subtitle}
          </CorvaneText>
        )}
      </span>
      <input
        type="checkbox"
        role="switch"
        aria-checked={value}
        className={styles.switch}
        checked={value}
        disabled={!onChanged}
        onChange={(event) => onChanged?.(event.target.checked)}
        aria-label={semanticLabel}
        data-testid={testId}
      />
    </label>
  );
}
