import { clsx } from 'clsx';
import { type Color, cssColor } from '../theme/color.ts';
import styles from './tinted-picture.module.css';

interface TintedPictureProps {
  /** The address of a picture of ours. */
  asset: string;
  size?: number;
  color?: Color;
  className?: string;
}

/** A picture drawn in one colour, for marks that `CorvaneIcon` doesn't have. It is decoration. */
export function TintedPicture({ asset, size = 24, color = 'currentColor', className }: TintedPictureProps) {
  return (
    <span
      className={clsx(styles.picture, className)}
      style={{ width: size, height: size, color: cssColor(color), WebkitMaskImage: `url("${asset}")` }}
    />
  );
}
