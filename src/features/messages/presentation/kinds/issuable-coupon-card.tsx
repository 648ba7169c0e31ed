/*
 * Shows one coupon template to the technician, with its worth, conditions, validity and how many
 * the customer has had. Whether it can still be issued decides the whole look: colours and a send
 * button, or muted colours and a status text. Sending is left to the caller, who is told through
 * `onSend`.
 */
import { canIssue, type IssuableCouponTemplateModel } from '#api/customer-coupons-models.ts';
import { couponDisplayTitle } from '#features/coupon/domain/coupon-texts.ts';
import { dottedDateText } from '#shared/format/dates.ts';
import { yuanText } from '#shared/format/money.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneCouponCard } from '#shared/ui/coupon/corvane-coupon-card.tsx';
import { CouponRateFace } from '#shared/ui/coupon/coupon-rate-face.tsx';
import { CouponTicketRow } from '#shared/ui/coupon/coupon-ticket-row.tsx';
import { CorvaneStatusText } from '#shared/ui/status/corvane-status-text.tsx';
import { CorvanePriceText } from '#shared/ui/text/corvane-price-text.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { couponThresholdText } from './coupon-message.tsx';
import styles from './issuable-coupon-card.module.css';

interface IssuableCouponCardProps {
  template: IssuableCouponTemplateModel;
  onSend: () => void;
}

/** A coupon that a technician may give to the customer, or has given often enough. */
export function IssuableCouponCard({ template, onSend }: IssuableCouponCardProps) {
  // The card, the ticket row, the colours and the button all hang on this one flag, so they can't
  // contradict each other.
  const isAvailable = canIssue(template);
  const isRate = template.discountType === 'PERCENTAGE';
  const color = isAvailable ? 'highlight' : 'textSecondary';
  // There may be no title. The threshold then moves up into the headline, and the details must not
  // repeat it.
  const title = couponDisplayTitle(template.name, template);
  const threshold = couponThresholdText(template.minimumServiceAmountCents);
  // A titled rate coupon with a cap gives the threshold and the cap, joined by a dot; without a
  // title it gives the cap alone. A cap that is missing or 0 is left out, and so is one on a fixed
  // amount. If nothing remains, the joined text is empty and its line isn't rendered.
  const details = [
    ...(title && title !== threshold ? [threshold] : []),
    ...(isRate && (template.maxDiscountCents ?? 0) > 0
      ? [`最高减${yuanText(template.maxDiscountCents ?? 0, 'even')}`]
      : []),
  ].join(' · ');
  return (
    <CorvaneCouponCard active={isAvailable} testId={`couponTemplate:${template.id}`}>
      <CouponTicketRow
        active={isAvailable}
        face={
          isRate ? (
            <CouponRateFace rateBasisPoints={template.discountRateBasisPoints ?? 10_000} color={color} />
          ) : (
            <CorvanePriceText
              amountCents={template.fixedAmountCents ?? 0}
              size="display"
              color={color}
              trimTrailingZeros
            />
          )
        }
      >
        <div className={styles.body}>
          <CorvaneText className={styles.title} color={isAvailable ? 'textPrimary' : 'textSecondary'}>
            {title ?? threshold}
          </CorvaneText>
          {details && <CorvaneText>{details}</CorvaneText>}
          <span>{validityText(template)}</span>
          <div className={styles.foot}>
            <span>{limitText(template)}</span>
            {isAvailable ? (
              <CorvaneButton
                size="compact"
                label="发送"
                onPressed={onSend}
                testId={`sendCoupon:${template.id}`}
              />
            ) : (
              <CorvaneStatusText
                tone="neutral"
                text={template.availabilityStatus === 'PENDING_CLAIM' ? '待领取' : '已达上限'}
              />
            )}
          </div>
        </div>
      </CouponTicketRow>
    </CorvaneCouponCard>
  );
}

/**
 * Days from receipt come before a fixed end date, and a template with neither says that claiming
 * will settle it.
 */
function validityText({ validDaysAfterReceipt, validUntil }: IssuableCouponTemplateModel) {
  // Compared with `undefined` so that 0 still counts as a given number of days.
  if (validDaysAfterReceipt !== undefined) return `有效期${validDaysAfterReceipt}天`;
  return validUntil ? `有效期至 ${dottedDateText(validUntil)}` : '有效期以领取结果为准';
}

/**
 * With a limit of 3, a customer who has claimed none reads the limit itself, and one who has
 * claimed 1 reads 1/3.
 */
const limitText = ({ claimedCount, perCustomerLimit }: IssuableCouponTemplateModel) =>
  claimedCount < 1 ? `每人限领 ${perCustomerLimit} 张` : `已领 ${claimedCount}/${perCustomerLimit} 张`;
