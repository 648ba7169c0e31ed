import { type Color, cssColor } from '../theme/color.ts';
import { type IconName, iconShapes } from './icon-shapes.ts';

interface CorvaneIconProps {
  icon: IconName;
  size?: number;
  /** The surrounding text colour unless given. */
  color?: Color;
  /** What the icon says to those who can't see it; without it the icon is decoration. */
  label?: string;
  className?: string;
  testId?: string;
}

export function CorvaneIcon({ icon, size = 24, color, label, className, testId }: CorvaneIconProps) {
  const { line, fill }: { line: string; fill?: string } = iconShapes[icon];
  return (
    <svg
      viewBox="0 0 24 24"
      width={size}
      height={size}
      className={className}
      data-testid={testId}
      style={{ color: cssColor(color), flex: 'none' }}
      role={label === undefined ? undefined : 'img'}
      aria-label={label}
      aria-hidden={label === undefined}
      fill="none"
      stroke="currentColor"
      strokeWidth={1.8}
      strokeLinecap="round"
      strokeLinejoin="round"
    >
      {fill && <path d={fill} fill="currentColor" stroke="none" />}
      <path d={line} />
    </svg>
  );
}
