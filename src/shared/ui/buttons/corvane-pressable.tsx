import { clsx } from 'clsx';
import type { ComponentProps } from 'react';
import styles from './corvane-pressable.module.css';

interface CorvanePressableProps
  extends Omit<ComponentProps<'button'>, 'type' | 'onClick' | 'disabled' | 'aria-label'> {
  /** Without it the button is disabled. */
  onPressed?: (() => void) | undefined;
  /** The spoken name, where no text inside gives one. It is read in place of all texts inside. */
  semanticLabel?: string;
  /**
   * Lies over the whole positioned box that it stands in, as its last child: the texts in there are read beside what the
   * button does.
   */
  covers?: boolean;
  testId?: string;
}

/**
 * A bare button that answers the finger at once: the ground of every button, and for whatever else can be
 * pressed, such as a card or a row.
 */
export function CorvanePressable({
  onPressed,
  semanticLabel,
  covers = false,
  testId,
  className,
  ...attributes
}: CorvanePressableProps) {
  return (
    <button
      {...attributes}
      type="button"
      className={clsx(styles.pressable, covers && styles.covering, className)}
      disabled={!onPressed}
      onClick={onPressed && (() => onPressed())}
      aria-label={semanticLabel}
      data-testid={testId}
    />
  );
}
