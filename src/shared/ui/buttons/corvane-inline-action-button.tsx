import { clsx } from 'clsx';
import { CorvaneText } from '../text/corvane-text.tsx';
import styles from './corvane-inline-action-button.module.css';
import { CorvanePressable } from './corvane-pressable.tsx';

interface CorvaneInlineActionButtonProps {
  label: string;
  onPressed?: (() => void) | undefined;
  outlined?: boolean;
  destructive?: boolean;
  testId?: string;
}

/** The small button of fixed size in the cards of a list. */
export function CorvaneInlineActionButton({
  label,
  onPressed,
  outlined = false,
  destructive = false,
  testId,
}: CorvaneInlineActionButtonProps) {
  return (
    <CorvanePressable
      className={clsx(styles.action, outlined && styles.outlined, destructive && styles.destructive)}
      onPressed={onPressed}
      testId={testId}
    >
      <CorvaneText>{label}</CorvaneText>
    </CorvanePressable>
  );
}
