import { clsx } from 'clsx';
import type { CSSProperties, ReactNode } from 'react';
import { type Color, cssColor } from '../theme/color.ts';
import { CorvaneInlineFormError } from './corvane-inline-form-error.tsx';
import styles from './input-frame.module.css';

export interface InputFrameProps {
  /**
   * `filled` is the look of the sign-in pages. `plain` has neither ground nor border and leaves both to what it
   * stands in.
   */
  look?: 'outlined' | 'filled' | 'plain' | undefined;
  /** Shown where the text will be, and moves up into the border to make room for it. */
  label?: string | undefined;
  /** A picture before the text. */
  icon?: ReactNode;
  /** Shown before what is typed, such as "¥ ". */
  prefix?: string | undefined;
  /** What can be pressed after the text. */
  trailing?: ReactNode;
  /** A line under the input. A message takes its place. */
  helper?: ReactNode;
  backgroundColor?: Color | undefined;
  /** For its place among others, and for a font of its own. */
  className?: string | undefined;
}

interface FrameProps extends InputFrameProps {
  hasText: boolean;
  errorText?: string | undefined;
  counter?: string | undefined;
  children: ReactNode;
}

/** What is seen around an input element: ground, border, label, and what is beside and beneath it. */
export function InputFrame({
  look = 'outlined',
  label,
  icon,
  prefix,
  trailing,
  helper,
  backgroundColor,
  className,
  hasText,
  errorText,
  counter,
  children,
}: FrameProps) {
  const ground = { '--input-fill': cssColor(backgroundColor) } as CSSProperties;
  const below = errorText ? <CorvaneInlineFormError message={errorText} /> : helper;
  return (
    <div className={clsx(styles.field, styles[look], className)}>
      {/* A tap anywhere on a label reaches its input. */}
      {/* biome-ignore lint/a11y/noLabelWithoutControl: the input is among the children */}
      <label
        className={clsx(styles.frame, hasText && styles.hasText, errorText && styles.invalid)}
        style={ground}
        data-labelled={label !== undefined}
      >
        {icon && <span className={styles.icon}>{icon}</span>}
        {prefix && <span className={styles.prefix}>{prefix}</span>}
        <span className={styles.text}>{children}</span>
        {trailing && <span className={styles.trailing}>{trailing}</span>}
        {label && (
          <span className={styles.label} aria-hidden={true}>
            {label}
          </span>
        )}
      </label>
      {(below || counter) && (
        <div className={styles.below}>
          <div className={styles.message}>{below}</div>
          {counter && <span className={styles.counter}>{counter}</span>}
        </div>
      )}
    </div>
  );
}
