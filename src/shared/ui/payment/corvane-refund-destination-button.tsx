import { CorvanePressable } from '../buttons/corvane-pressable.tsx';
import { CorvaneIcon } from '../icons/corvane-icon.tsx';
import styles from './corvane-refund-destination-button.module.css';

/** Leads to where the money of a refund went. */
export const CorvaneRefundDestinationButton = ({ onPressed }: { onPressed?: (() => void) | undefined }) => (
  <CorvanePressable className={styles.button} onPressed={onPressed}>
    钱款去向
    <span className={styles.circle}>
      <CorvaneIcon icon="arrowRight" size={16} />
    </span>
  </CorvanePressable>
);
