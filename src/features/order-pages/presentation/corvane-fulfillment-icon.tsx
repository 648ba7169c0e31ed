import { clsx } from 'clsx';
import camera from '#assets/images/fulfillment-camera.svg';
import location from '#assets/images/fulfillment-location.svg';
import note from '#assets/images/fulfillment-note.svg';
import { TintedPicture } from '#shared/ui/icons/tinted-picture.tsx';
import styles from './corvane-fulfillment-icon.module.css';

const pictures = { camera, location, note };

interface CorvaneFulfillmentIconProps {
  name: keyof typeof pictures;
  size?: number;
  /** Sets the picture into a yellow tile. */
  highlighted?: boolean;
}

/** Shown beside a step of a visit: the photo on site, the arrival, the note. */
export const CorvaneFulfillmentIcon = ({
  name,
  size = 36,
  highlighted = false,
}: CorvaneFulfillmentIconProps) => (
  <span
    className={clsx(styles.icon, highlighted && styles.highlighted)}
    style={{ width: size, height: size }}
  >
    <TintedPicture asset={pictures[name]} size={highlighted ? size * 0.56 : size} />
  </span>
);
