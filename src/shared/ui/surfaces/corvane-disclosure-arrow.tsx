import { type Color, cssColor } from '../theme/color.ts';

/** Says that something opens. Slighter than an icon, since it is in every row. */
export function CorvaneDisclosureArrow({ size = 24, color = '#adb0b8' }: { size?: number; color?: Color }) {
  return (
    <svg
      viewBox="0 0 24 24"
      width={size}
      height={size}
      style={{ color: cssColor(color), flex: 'none' }}
      fill="none"
      stroke="currentColor"
      strokeWidth={1.5}
      strokeLinecap="round"
      strokeLinejoin="round"
      aria-hidden={true}
    >
      <path d="M10 7l5 5-5 5" />
    </svg>
  );
}
