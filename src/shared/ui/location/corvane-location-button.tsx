import arrow from '#assets/images/tech-address-down-arrow.svg';
import { CorvanePressable } from '../buttons/corvane-pressable.tsx';
import { CorvaneIcon } from '../icons/corvane-icon.tsx';
import { CorvaneText } from '../text/corvane-text.tsx';
import styles from './corvane-location-button.module.css';

interface CorvaneLocationButtonProps {
  /** The place. */
  label: string;
  /** The place, and what a tap does. */
  semanticLabel: string;
  onTap?: (() => void) | undefined;
  /** Leaves the pin out, where room is short. */
  plain?: boolean;
  testId?: string;
}

/** Says in the header of a page which place it is about, and leads to where another one is chosen. */
export const CorvaneLocationButton = ({
  label,
  semanticLabel,
  onTap,
  plain = false,
  testId,
}: CorvaneLocationButtonProps) => (
  <CorvanePressable className={styles.button} onPressed={onTap} semanticLabel={semanticLabel} testId={testId}>
    {!plain && <CorvaneIcon icon="location" size={20} />}
    <span className={styles.place}>
      <CorvaneText maxLines={1}>{label}</CorvaneText>
      <img src={arrow} width={10} height={13} className={styles.arrow} alt="" />
    </span>
  </CorvanePressable>
);
