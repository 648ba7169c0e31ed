import type { CSSProperties } from 'react';
import styles from './corvane-skeleton.module.css';

interface CorvaneSkeletonProps {
  width?: CSSProperties['width'];
  height?: CSSProperties['height'];
  radius?: number;
  aspectRatio?: number;
}

/** A blinking block that holds the place of something that is loading. */
export function CorvaneSkeleton({ width = '100%', height, radius = 8, aspectRatio }: CorvaneSkeletonProps) {
  return (
    <div
      className={styles.block}
      style={{ width, height, borderRadius: radius, aspectRatio }}
      aria-hidden={true}
    />
  );
}
