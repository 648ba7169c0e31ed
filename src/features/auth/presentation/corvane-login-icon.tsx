import { type Color, cssColor } from '#shared/ui/theme/color.ts';
import styles from './corvane-login-icon.module.css';

interface CorvaneLoginIconProps {
  /** The address of a picture; it is drawn in one colour. */
  asset: string;
  size?: number;
  color?: Color;
}

/** The picture at the start of a sign-in field or button. */
export function CorvaneLoginIcon({ asset, size = 24, color = 'currentColor' }: CorvaneLoginIconProps) {
  return (
    <span
      className={styles.icon}
      style={{ width: size, height: size, color: cssColor(color), WebkitMaskImage: `url("${asset}")` }}
    />
  );
}
