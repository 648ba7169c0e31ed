import { CorvaneIcon } from '../icons/corvane-icon.tsx';
import type { IconName } from '../icons/icon-shapes.ts';
import styles from './corvane-location-marker.module.css';

interface CorvaneLocationMarkerProps {
  size: number;
  icon?: IconName;
  /** A square with round corners instead of a circle. */
  rounded?: boolean;
}

/** The yellow mark that stands for a place, or for how to get there. */
export const CorvaneLocationMarker = ({
  size,
  icon = 'location',
  rounded = false,
}: CorvaneLocationMarkerProps) => (
  <span
    className={styles.marker}
    style={{ width: size, height: size, borderRadius: rounded ? 'var(--radius-md)' : '50%' }}
  >
    <CorvaneIcon icon={icon} size={size * 0.48} />
  </span>
);
