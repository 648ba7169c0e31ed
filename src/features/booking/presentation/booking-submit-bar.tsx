/*
 * Draws the bar at the bottom of the booking page: the amount on one side, which opens and closes
 * the fee details, and the button to pay on the other. All of its state comes from the parent, and
 * both presses are only passed on.
 */
import { yuanFigures } from '#shared/format/money.ts';
import { CorvaneBottomActionBar } from '#shared/ui/bars/corvane-bottom-action-bar.tsx';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { CorvanePriceText } from '#shared/ui/text/corvane-price-text.tsx';
import styles from './booking-submit-bar.module.css';

interface BookingSubmitBarProps {
  payableCents: number;
  /**
   * Goes to the pay button alone. The amount keeps its handler, so the fees can be looked at while
   * a booking is being sent.
   */
  isBusy: boolean;
  /**
   * Sets the arrow and aria-expanded together; the arrow points down while the panel is open, the
   * way it will go when closed.
   */
  areFeesOpen: boolean;
  onToggleFees: () => void;
  onSubmit: () => void;
}

/** What is to be paid, and the button that does it. */
export const BookingSubmitBar = ({
  payableCents,
  isBusy,
  areFeesOpen,
  onToggleFees,
  onSubmit,
}: BookingSubmitBarProps) => (
  <CorvaneBottomActionBar>
    <div className={styles.bar}>
      <CorvanePressable
        className={styles.amount}
        onPressed={onToggleFees}
        semanticLabel={`应付 ${yuanFigures(payableCents, 'even')} 元，费用明细`}
        aria-expanded={areFeesOpen}
        testId="bookingFeeDetailsButton"
      >
        <span className={styles.caption}>应付</span>
        <span className={styles.line}>
          <CorvanePriceText amountCents={payableCents} />
          <span className={styles.details}>
            费用明细
            <CorvaneIcon icon={areFeesOpen ? 'chevronDown' : 'chevronUp'} size={16} />
          </span>
        </span>
      </CorvanePressable>
      <CorvaneButton
        size="large"
        label="立即支付"
        loading={isBusy}
        onPressed={onSubmit}
        className={styles.submit}
        testId="bookingSubmitButton"
      />
    </div>
  </CorvaneBottomActionBar>
);
