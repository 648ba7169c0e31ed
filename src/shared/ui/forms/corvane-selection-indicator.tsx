import { clsx } from 'clsx';
import { CorvaneIcon } from '../icons/corvane-icon.tsx';
import styles from './corvane-selection-indicator.module.css';

interface CorvaneSelectionIndicatorProps {
  selected: boolean;
  enabled?: boolean;
  /** 18 in compact rows. */
  size?: number;
}

/** Shows whether the row around it is chosen. The row takes the taps and says it aloud. */
export function CorvaneSelectionIndicator({
  selected,
  enabled = true,
  size = 20,
}: CorvaneSelectionIndicatorProps) {
  return (
    <span
      className={clsx(styles.indicator, selected && enabled && styles.selected, !enabled && styles.disabled)}
      style={{ width: size, height: size }}
    >
      <CorvaneIcon icon={selected ? 'check' : 'circle'} size={selected ? size * 0.7 : size} />
    </span>
  );
}
