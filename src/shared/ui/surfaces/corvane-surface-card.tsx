import { clsx } from 'clsx';
import type { CSSProperties, ReactNode } from 'react';
import { type Color, cssColor } from '../theme/color.ts';
import styles from './corvane-surface-card.module.css';

interface CorvaneSurfaceCardProps {
  children: ReactNode;
  padding?: CSSProperties['padding'];
  radius?: number;
  color?: Color;
  className?: string;
  testId?: string;
}

/** The white card on the grey page. It cuts off what reaches over its corners. */
export function CorvaneSurfaceCard({
  children,
  padding,
  radius,
  color,
  className,
  testId,
}: CorvaneSurfaceCardProps) {
  return (
    <div
      className={clsx(styles.card, className)}
      style={{ padding, borderRadius: radius, backgroundColor: cssColor(color) }}
      data-testid={testId}
    >
      {children}
    </div>
  );
}
