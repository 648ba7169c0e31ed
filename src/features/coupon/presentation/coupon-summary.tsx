import { clsx } from 'clsx';
import type { ReactNode } from 'react';
import type { CustomerCouponModel } from '#api/customer-coupons-models.ts';
import { CouponRateFace } from '#shared/ui/coupon/coupon-rate-face.tsx';
import { CouponTicketRow } from '#shared/ui/coupon/coupon-ticket-row.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { CorvaneFacts } from '#shared/ui/text/corvane-facts.tsx';
import { CorvanePriceText } from '#shared/ui/text/corvane-price-text.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { couponSummary } from '../domain/coupon-summary.ts';
import styles from './coupon-summary.module.css';

interface CouponSummaryProps {
  coupon: CustomerCouponModel;
  /** The backend's time. */
  now: Date;
  /** Whether the coupon can be used; if not, it is grey. */
  active: boolean;
  /** Shows what the coupon saves in the booking for which it was looked up. */
  bookingMode?: boolean;
  /** A button, a status or a check mark. */
  trailing?: ReactNode;
}

/** A customer's coupon: its worth, and all that is to be known before it is used. */
export function CouponSummary({ coupon, now, active, bookingMode = false, trailing }: CouponSummaryProps) {
  const { title, scope, description, rules, validity } = couponSummary(coupon, now, bookingMode);
  const tail = trailing && <div className={styles.trailing}>{trailing}</div>;
  const body = (
    <div className={styles.body}>
      <CorvaneText className={styles.title} color={active ? 'textPrimary' : 'textSecondary'}>
        {title}
      </CorvaneText>
      {scope && (
        <span className={styles.scope}>
          <CorvaneIcon icon="coupon" size={14} />
          {scope}
        </span>
      )}
      {description && <CorvaneText className={styles.detail}>{description}</CorvaneText>}
      {/* Joined, so that no line ends between a word and its amount. */}
      {rules && (
        <div className={styles.detail}>
          <CorvaneFacts text={rules.replaceAll('¥', '\u2060¥')} />
        </div>
      )}
      <div className={styles.trailed}>
        <CorvaneText className={styles.detail}>{validity}</CorvaneText>
        {!bookingMode && tail}
      </div>
    </div>
  );
  return (
    <CouponTicketRow
      active={active}
      face={<Face coupon={coupon} active={active} bookingMode={bookingMode} />}
    >
      <div className={clsx(active && styles.active, bookingMode && [styles.trailed, styles.beside])}>
        {body}
        {bookingMode && tail}
      </div>
    </CouponTicketRow>
  );
}

function Face({
  coupon,
  active,
  bookingMode,
}: {
  coupon: CustomerCouponModel;
  active: boolean;
  bookingMode: boolean;
}) {
  const color = active ? 'highlight' : 'textSecondary';
  const { discountType, discountRateBasisPoints = 10_000, estimatedDiscountCents, fixedAmountCents } = coupon;
  if (discountType === 'PERCENTAGE' && !bookingMode) {
    return <CouponRateFace rateBasisPoints={discountRateBasisPoints} color={color} />;
  }
  const amountCents = (bookingMode ? estimatedDiscountCents : fixedAmountCents) ?? 0;
  return <CorvanePriceText amountCents={amountCents} size="display" color={color} trimTrailingZeros />;
}
