import { type Color, cssColor } from '../theme/color.ts';
import styles from './corvane-divider.module.css';

interface CorvaneDividerProps {
  /** The room that the line stands in the middle of. */
  height?: number;
  thickness?: number;
  color?: Color;
}

export function CorvaneDivider({
  height = 1,
  thickness = 0.5,
  color = 'outlineVariant',
}: CorvaneDividerProps) {
  return (
    <div className={styles.room} style={{ height }}>
      <div style={{ borderTop: `${thickness || 0.5}px solid ${cssColor(color)}` }} />
    </div>
  );
}

interface CorvaneInsetDividerProps {
  indent?: number;
  endIndent?: number;
  verticalPadding?: number;
}

/** Parts the rows of a list and starts where their texts start. */
export function CorvaneInsetDivider({
  indent = 0,
  endIndent = 0,
  verticalPadding = 0,
}: CorvaneInsetDividerProps) {
  return (
    <div
      className={styles.inset}
      style={{ margin: `${verticalPadding}px ${endIndent}px ${verticalPadding}px ${indent}px` }}
    />
  );
}

export function CorvaneDashedDivider({ color = 'outlineVariant' }: { color?: Color }) {
  return <div className={styles.dashed} style={{ color: cssColor(color) }} />;
}
