import { clsx } from 'clsx';
import type { ComponentProps } from 'react';
import styles from './corvane-pressable.module.css';

export interface CorvanePressableProps
  extends Omit<ComponentProps<'button'>, 'type' | 'onClick' | 'disabled' | 'aria-label'> {
  /** Without it the button is disabled. */
  onPressed?: (() => void) | undefined;
  /** The spoken name, where no text inside gives one. */
  semanticLabel?: string;
  testId?: string;
}

/**
 * A bare button that answers the finger at once: the ground of every button, and for whatever else can be
 * pressed, such as a card or a row.
 */
export function CorvanePressable({
  onPressed,
  semanticLabel,
  testId,
  className,
  ...attributes
}: CorvanePressableProps) {
  return (
    <button
      {...attributes}
      type="button"
      className={clsx(styles.pressable, className)}
      disabled={!onPressed}
      onClick={onPressed && (() => onPressed())}
      aria-label={semanticLabel}
      data-testid={testId}
    />
  );
}
