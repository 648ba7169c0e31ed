import { clsx } from 'clsx';
import { CorvanePressable } from '../buttons/corvane-pressable.tsx';
import { cssColor, thinned } from '../theme/color.ts';
import type { ColorName } from '../theme/theme.ts';
import styles from './corvane-tag.module.css';

const toneColors = {
  neutral: 'onSurfaceVariant',
  primary: 'onSurface',
  success: 'success',
  warning: 'warning',
  error: 'error',
} as const satisfies Record<string, ColorName>;

export type CorvaneTagTone = keyof typeof toneColors;

/** A word on a soft ground of its own colour. */
export function CorvaneTag({ label, tone = 'neutral' }: { label: string; tone?: CorvaneTagTone }) {
  const color = toneColors[tone];
  return (
    <span className={styles.tag} style={{ color: cssColor(color), background: thinned(color, 0.1) }}>
      {label}
    </span>
  );
}

interface CorvaneSelectableTagProps {
  label: string;
  selected: boolean;
  /** Hears whether the tag is to be selected now. */
  onSelected?: (selected: boolean) => void;
  dense?: boolean;
}

/** A tag to choose, alone or among others. */
export function CorvaneSelectableTag({
  label,
  selected,
  onSelected,
  dense = false,
}: CorvaneSelectableTagProps) {
  return (
    <CorvanePressable
      className={clsx(styles.selectable, selected && styles.selected, dense && styles.dense)}
      onPressed={onSelected && (() => onSelected(!selected))}
      aria-pressed={selected}
    >
      {label}
    </CorvanePressable>
  );
}
