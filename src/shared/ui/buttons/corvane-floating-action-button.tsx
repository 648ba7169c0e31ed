import { CorvaneIcon } from '../icons/corvane-icon.tsx';
import { CorvaneCircularProgress } from '../states/corvane-circular-progress.tsx';
import styles from './corvane-floating-action-button.module.css';
import { CorvanePressable } from './corvane-pressable.tsx';

interface CorvaneFloatingActionButtonProps {
  semanticLabel: string;
  onPressed?: (() => void) | undefined;
  loading?: boolean;
  testId?: string;
}

/** The round button that floats above a page for its one main action. The page places it. */
export function CorvaneFloatingActionButton({
  semanticLabel,
  onPressed,
  loading = false,
  testId,
}: CorvaneFloatingActionButtonProps) {
  return (
    <CorvanePressable
      className={styles.floating}
      onPressed={loading ? undefined : onPressed}
      semanticLabel={semanticLabel}
      aria-busy={loading}
      testId={testId}
    >
      {loading ? (
        <CorvaneCircularProgress size={24} strokeWidth={2} color="currentColor" />
      ) : (
        <CorvaneIcon icon="add" />
      )}
    </CorvanePressable>
  );
}
