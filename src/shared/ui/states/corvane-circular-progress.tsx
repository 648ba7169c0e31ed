import { clsx } from 'clsx';
import { type Color, cssColor } from '../theme/color.ts';
import styles from './corvane-circular-progress.module.css';

interface CorvaneCircularProgressProps {
  /** How much is done, from 0 to 1; without it the circle turns until it is taken away. */
  value?: number;
  size?: number;
  strokeWidth?: number;
  color?: Color;
  /** What is loading, for those who can't see it. */
  label?: string;
  className?: string;
}

export function CorvaneCircularProgress({
  value,
  size = 36,
  strokeWidth = 3,
  color = 'onSurface',
  label = '加载中',
  className,
}: CorvaneCircularProgressProps) {
  const center = size / 2;
  const circle = { cx: center, cy: center, r: center - strokeWidth / 2, pathLength: 1 };
  return (
    <svg
      className={clsx(styles.progress, value === undefined && styles.endless, className)}
      width={size}
      height={size}
      style={{ color: cssColor(color), strokeWidth }}
      role="progressbar"
      aria-label={label}
      aria-valuenow={value === undefined ? undefined : Math.round(value * 100)}
    >
      <circle className={styles.track} {...circle} />
      <circle className={styles.arc} {...circle} strokeDasharray={`${value ?? 0.28} 1`} />
    </svg>
  );
}
