import { CorvaneIcon } from '../icons/corvane-icon.tsx';
import { CorvaneText } from '../text/corvane-text.tsx';
import styles from './corvane-compact-action-chip.module.css';
import { CorvanePressable } from './corvane-pressable.tsx';

interface CorvaneCompactActionChipProps {
  label: string;
  onPressed?: (() => void) | undefined;
  /** Adds a cross that takes the chip away, for as long as the chip can be pressed. */
  onDeleted?: (() => void) | undefined;
  /** What the cross does: "删除搜索记录". */
  deleteTooltip?: string;
}

/** A small chip for a short text that can be chosen again, such as an earlier search. */
export function CorvaneCompactActionChip({
  label,
  onPressed,
  onDeleted,
  deleteTooltip = '删除',
}: CorvaneCompactActionChipProps) {
  return (
    <span className={styles.chip}>
      <CorvanePressable className={styles.action} onPressed={onPressed} title={label}>
        <CorvaneText maxLines={2}>{label}</CorvaneText>
      </CorvanePressable>
      {onDeleted && (
        <CorvanePressable
          className={styles.delete}
          onPressed={onPressed && onDeleted}
          semanticLabel={deleteTooltip}
          title={deleteTooltip}
        >
          <CorvaneIcon icon="close" size={14} />
        </CorvanePressable>
      )}
    </span>
  );
}
