import { clsx } from 'clsx';
import type { ReactNode } from 'react';
import { leadsBack } from '#runtime/navigation/index.ts';
import { CorvaneIcon } from '../icons/corvane-icon.tsx';
import type { IconName } from '../icons/icon-shapes.ts';
import { type Color, cssColor } from '../theme/color.ts';
import type { CorvaneButtonSize } from './corvane-button.tsx';
import styles from './corvane-icon-button.module.css';
import { CorvanePressable } from './corvane-pressable.tsx';

interface CorvaneIconButtonProps {
  icon?: IconName;
  /** Any picture in place of the icon. */
  iconWidget?: ReactNode;
  iconSize?: number;
  /** What the button does, for those who can't see the icon. */
  semanticLabel: string;
  /** Without it the button is disabled. */
  onPressed?: (() => void) | undefined;
  size?: CorvaneButtonSize;
  /** Lays a soft ground of its colour under the icon. */
  tinted?: boolean;
  color?: Color;
  className?: string;
  testId?: string;
}

const sides: Record<CorvaneButtonSize, number> = {
  large: 48,
  default: 40,
  medium: 36,
  small: 32,
  compact: 28,
};

/** A square button that shows an icon alone. */
export function CorvaneIconButton({
  icon,
  iconWidget,
  iconSize = 24,
  semanticLabel,
  onPressed,
  size = 'default',
  tinted = false,
  color = 'onSurface',
  className,
  testId,
}: CorvaneIconButtonProps) {
  return (
    <CorvanePressable
      {...(icon === 'back' && leadsBack)}
      onPressed={onPressed}
      semanticLabel={semanticLabel}
      testId={testId}
      className={clsx(styles.iconButton, className)}
      style={{ width: sides[size], height: sides[size], color: cssColor(color) }}
    >
      {tinted && <span className={styles.tint} />}
      {iconWidget ?? (icon && <CorvaneIcon icon={icon} size={iconSize} />)}
    </CorvanePressable>
  );
}
