import { clsx } from 'clsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import styles from './corvane-coupon-check.module.css';

/** Shows whether a coupon is chosen. Its card takes the taps and says it aloud. */
export const CorvaneCouponCheck = ({ selected }: { selected: boolean }) => (
  <span className={clsx(styles.check, selected && styles.selected)}>
    {selected && <CorvaneIcon icon="check" size={18} />}
  </span>
);
