/*
 * Lists the parts of the price in a panel that stays mounted and is shown by a class, with its
 * open state held by the parent. The fees are read from the booking state on each render, so they
 * follow every change of the draft, coupon or fare. A row shows either an amount or, where there
 * is none, words in its place.
 */
import { clsx } from 'clsx';
import type { ReactNode } from 'react';
import { CorvaneSheetCloseButton } from '#shared/ui/buttons/corvane-sheet-close-button.tsx';
import { CorvaneDivider } from '#shared/ui/surfaces/corvane-divider.tsx';
import { CorvanePriceText } from '#shared/ui/text/corvane-price-text.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { type BookingState, lookUpFailureText } from '../application/booking-controller.ts';
import { isBeingLoaded } from '../domain/customer-booking-draft.ts';
import styles from './booking-fee-details.module.css';

interface BookingFeeDetailsProps {
  booking: BookingState;
  /**
   * While false the whole layer is inert, so its buttons cannot be focused or pressed although
   * they are still in the document.
   */
  isOpen: boolean;
  onClose: () => void;
}

/** What the amount to pay is made of: a panel that slides up above the bar with the amount. */
export const BookingFeeDetails = ({ booking, isOpen, onClose }: BookingFeeDetailsProps) => (
  <div className={clsx(styles.layer, isOpen && styles.open)} inert={!isOpen}>
    <button
      type="button"
      className={styles.backdrop}
      onClick={onClose}
      aria-label="关闭费用明细"
      tabIndex={-1}
    />
    <section className={styles.panel} aria-label="费用明细" data-testid="bookingFeeDetailsSheet">
      <header className={styles.header}>
        <CorvaneText as="h2" className={styles.title}>
          费用明细
        </CorvaneText>
        <CorvaneSheetCloseButton
          onPressed={onClose}
          semanticLabel="关闭费用明细"
          testId="bookingFeeDetailsCloseButton"
        />
      </header>
      <Fees booking={booking} />
    </section>
  </div>
);

/**
 * The service row is the price times the quantity: 19900 cents for 2 visits give 39800. The last
 * row is not added up from the rows above; it shows payableCents as the booking state has it.
 */
function Fees({ booking }: { booking: BookingState }) {
  const { service, draft, coupon, fare, payableCents } = booking;
  // Undefined until the fare has a value. The fare row then falls back to words, and the distance
  // row is left out.
  const estimate = fare?.value;
  // A coupon without an estimate counts as 0, which leaves its row out. An estimate of 500 is
  // shown as -500 cents.
  const discountCents = coupon?.estimatedDiscountCents ?? 0;
  return (
    <dl>
      <ReviewRow label={`服务费（${draft.quantity} 次）`} cents={service.priceCents * draft.quantity} />
      {discountCents > 0 && <ReviewRow label="优惠券抵扣" cents={-discountCents} />}
      <ReviewRow label="出行费" cents={estimate?.totalFareCents}>
        {missingFareText(fare)}
      </ReviewRow>
      {estimate && (
        <ReviewRow label="出行距离">{`${(estimate.distanceMeters / 1000).toFixed(1)} 公里`}</ReviewRow>
      )}
      <CorvaneDivider height={17} />
      <ReviewRow label="当前应付" cents={payableCents} isEmphasised />
    </dl>
  );
}

/**
 * Runs on each render of the fees, also when there is an amount and ReviewRow drops this text.
 */
function missingFareText(fare: BookingState['fare']) {
  if (!fare) return '待计算';
  return isBeingLoaded(fare) ? '计算中' : lookUpFailureText(fare.error);
}

interface ReviewRowProps {
  label: string;
  /**
   * Only undefined gives way to the children. 0 is an amount like others and is shown as a price.
   */
  cents?: number | undefined;
  /** Stands there when there is no amount. */
  children?: ReactNode;
  isEmphasised?: boolean;
}

const ReviewRow = ({ label, cents, children, isEmphasised = false }: ReviewRowProps) => (
  <div className={clsx(styles.row, isEmphasised && styles.emphasised)}>
    <dt>{label}</dt>
    <dd>
      {cents === undefined ? (
        children
      ) : (
        <CorvanePriceText
          amountCents={cents}
          size={isEmphasised ? 'standard' : 'compact'}
          trimTrailingZeros
        />
      )}
    </dd>
  </div>
);
