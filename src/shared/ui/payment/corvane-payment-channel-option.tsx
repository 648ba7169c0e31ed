import { clsx } from 'clsx';
import { CorvanePressable } from '../buttons/corvane-pressable.tsx';
import { CorvaneSelectionIndicator } from '../forms/corvane-selection-indicator.tsx';
import { CorvaneText } from '../text/corvane-text.tsx';
import styles from './corvane-payment-channel-option.module.css';
import { type CorvanePaymentBrand, CorvanePaymentIcon } from './corvane-payment-icon.tsx';

interface CorvanePaymentChannelOptionProps {
  label: string;
  brand: CorvanePaymentBrand;
  selected: boolean;
  onTap: () => void;
  testId?: string;
}

/** One way to pay among others. Stand them in an element with the role `radiogroup`. */
export const CorvanePaymentChannelOption = ({
  label,
  brand,
  selected,
  onTap,
  testId,
}: CorvanePaymentChannelOptionProps) => (
  <CorvanePressable
    className={clsx(styles.option, selected && styles.selected)}
    onPressed={onTap}
    role="radio"
    aria-checked={selected}
    testId={testId}
  >
    <CorvanePaymentIcon brand={brand} />
    <CorvaneText className={styles.label}>{label}</CorvaneText>
    <CorvaneSelectionIndicator selected={selected} />
  </CorvanePressable>
);
