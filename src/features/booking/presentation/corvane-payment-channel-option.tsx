/*
 * Draws one way to pay as a radio button with its icon, name and mark. It holds no state, so the
 * parent must keep one option selected at a time.
 */
import { clsx } from 'clsx';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { CorvaneSelectionIndicator } from '#shared/ui/forms/corvane-selection-indicator.tsx';
import { type CorvanePaymentBrand, CorvanePaymentIcon } from '#shared/ui/payment/corvane-payment-icon.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import styles from './corvane-payment-channel-option.module.css';

interface CorvanePaymentChannelOptionProps {
  label: string;
  brand: CorvanePaymentBrand;
  /**
   * The border class, aria-checked and the mark all follow this one flag, so what is seen and what
   * is read out agree.
   */
  selected: boolean;
  /**
   * Also called when the option is already selected.
   */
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
