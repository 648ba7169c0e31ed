import { clsx } from 'clsx';
import type { CSSProperties, ReactNode } from 'react';
import { leadsBack } from '#runtime/navigation/index.ts';
import { CorvaneIcon } from '../icons/corvane-icon.tsx';
import type { IconName } from '../icons/icon-shapes.ts';
import { CorvaneCircularProgress } from '../states/corvane-circular-progress.tsx';
import { type Color, cssColor, thinned } from '../theme/color.ts';
import styles from './corvane-button.module.css';
import { CorvanePressable } from './corvane-pressable.tsx';

export type CorvaneButtonType = 'filled' | 'tonal' | 'outlined' | 'text';
export type CorvaneButtonSize = 'large' | 'default' | 'medium' | 'small' | 'compact';

interface CorvaneButtonProps {
  label: string;
  /** What is read aloud where the label alone leaves open what it is about. */
  semanticLabel?: string;
  /** Without it the button is disabled. */
  onPressed?: (() => void) | undefined;
  type?: CorvaneButtonType;
  size?: CorvaneButtonSize;
  icon?: IconName;
  /** Any picture in place of the icon. */
  leading?: ReactNode;
  iconAlignment?: 'start' | 'end';
  iconGap?: number;
  /** Of several that exclude each other: whether this one is on. */
  selected?: boolean;
  /** Shows a spinner, keeps the width and takes no press. */
  loading?: boolean;
  /** Stands beside the spinner in place of the label. Otherwise the spinner hides the label, unless there is a picture. */
  loadingLabel?: string | undefined;
  /** For what can't be undone. Its colours are fixed. */
  destructive?: boolean;
  /** Whether it leads back, also without the icon for that. */
  isWayBack?: boolean | undefined;
  foregroundColor?: Color;
  backgroundColor?: Color;
  borderColor?: Color;
  /** Takes the full width. */
  expand?: boolean;
  /** For its place among others. `--button-padding`, set here or further out, replaces the padding at its sides. */
  className?: string;
  testId?: string;
}

const iconSizes: Record<CorvaneButtonSize, number> = {
  large: 20,
  default: 18,
  medium: 18,
  small: 16,
  compact: 14,
};

/** The labelled button: `<CorvaneButton label="立即预约" onPressed={book} />`. */
export function CorvaneButton({
  label,
  semanticLabel,
  onPressed,
  type = 'filled',
  size = 'default',
  icon,
  leading,
  iconAlignment = 'start',
  iconGap,
  selected,
  loading = false,
  loadingLabel,
  destructive = false,
  isWayBack = icon === 'back',
  foregroundColor,
  backgroundColor,
  borderColor,
  expand = false,
  className,
  testId,
}: CorvaneButtonProps) {
  const iconSize = iconSizes[size];
  const action = loading ? undefined : onPressed;
  const picture = leading ?? (icon && <CorvaneIcon icon={icon} size={iconSize} />);
  const spinner = <CorvaneCircularProgress size={iconSize} strokeWidth={2} color="currentColor" />;
  const text = (loading && loadingLabel) || label;
  const isCovered = loading && !picture && !loadingLabel;
  const ownColors = destructive
    ? {}
    : overrides({ foregroundColor, backgroundColor, borderColor }, action === undefined);
  return (
    <CorvanePressable
      {...(isWayBack && leadsBack)}
      onPressed={action}
      semanticLabel={semanticLabel ?? text}
      aria-busy={loading}
      aria-pressed={selected}
      testId={testId}
      style={{ gap: iconGap, ...ownColors }}
      className={clsx(
        styles.button,
        styles[type],
        styles[size],
        destructive && styles.destructive,
        iconAlignment === 'end' && styles.iconAtEnd,
        expand && styles.expand,
        className,
      )}
    >
      {loading && !isCovered ? spinner : picture}
      <span className={clsx(styles.label, isCovered && styles.hiddenLabel)}>{text}</span>
      {isCovered && <span className={styles.spinnerOverLabel}>{spinner}</span>}
    </CorvanePressable>
  );
}

type Overrides = Record<'foregroundColor' | 'backgroundColor' | 'borderColor', Color | undefined>;

/** A button with colours of its own turns grey by itself when it is disabled. */
function overrides(own: Overrides, disabled: boolean): CSSProperties {
  const pale = (color: Color | undefined, opacity: number) =>
    color && (disabled ? thinned('onSurface', opacity) : cssColor(color));
  return {
    color: pale(own.foregroundColor, 0.38),
    backgroundColor: pale(own.backgroundColor, 0.12),
    '--button-line': pale(own.borderColor, 0.12),
  };
}
