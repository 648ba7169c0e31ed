import { clsx } from 'clsx';
import { CorvaneCircularProgress } from '../states/corvane-circular-progress.tsx';
import { CorvaneText } from '../text/corvane-text.tsx';
import styles from './corvane-inline-action-button.module.css';
import { CorvanePressable } from './corvane-pressable.tsx';

interface CorvaneInlineActionButtonProps {
  label: string;
  onPressed?: (() => void) | undefined;
  outlined?: boolean;
  destructive?: boolean;
  /** Shows a spinner and takes no press. */
  loading?: boolean;
  testId?: string;
}

/** The small button of fixed size in the cards of a list. */
export function CorvaneInlineActionButton({
  label,
  onPressed,
  outlined = false,
  destructive = false,
  loading = false,
  testId,
}: CorvaneInlineActionButtonProps) {
  return (
    <CorvanePressable
      className={clsx(styles.action, outlined && styles.outlined, destructive && styles.destructive)}
      onPressed={loading ? undefined : onPressed}
      semanticLabel={loading ? label : undefined}
      aria-busy={loading}
      testId={testId}
    >
      {loading ? (
        <CorvaneCircularProgress size={16} strokeWidth={2} color="currentColor" className={styles.spinner} />
      ) : (
        <CorvaneText>{label}</CorvaneText>
      )}
    </CorvanePressable>
  );
}
