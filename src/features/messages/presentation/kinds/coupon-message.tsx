/*
 * Draws a coupon from the payload of a chat message, and holds the wording of threshold, end date
 * and title that other coupon cards of the chat reuse. The payload or single fields of it may be
 * missing, so each text has a fallback or is left out. A missing minimum counts as 0 and reads as
 * no threshold.
 */
import type { JsonObject } from '#api/json/index.ts';
import { couponDisplayTitle } from '#features/coupon/domain/coupon-texts.ts';
import { chatPayloadDate, chatPayloadInt, chatPayloadText } from '#shared/format/chat-payload.ts';
import { couponRateNumber, yuanText } from '#shared/format/money.ts';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { FitWidth } from '#shared/ui/text/fit-width.tsx';
import styles from './coupon-message.module.css';

/** A coupon that the platform has sent into the chat. */
export function ConversationCouponMessage({ payload }: { payload: JsonObject | undefined }) {
  const title = chatCouponTitle(chatPayloadText(payload, 'name'), payload);
  const end = chatPayloadDate(payload, 'validUntil');
  return (
    <div className={styles.coupon}>
      <div className={styles.worth}>
        <FitWidth align="center">{discountText(payload)}</FitWidth>
      </div>
      <div className={styles.texts}>
        {title && (
          <CorvaneText className={styles.title} maxLines={1}>
            {title}
          </CorvaneText>
        )}
        <CorvaneText>{couponThresholdText(chatPayloadInt(payload, 'minimumServiceAmountCents'))}</CorvaneText>
        {end && <span className={styles.end}>{chatCouponEndText(end)}</span>}
      </div>
    </div>
  );
}

/** Below which price a coupon is of no use. */
export const couponThresholdText = (minimumCents = 0) =>
  minimumCents < 1 ? '无门槛' : `满${yuanText(minimumCents, 'even')}可用`;

/**
 * `getMonth` counts from 0, hence the 1: 31 December gives 12.31. Both parts are in the device's
 * time zone, and the year isn't shown.
 */
export const chatCouponEndText = (end: Date) => `有效期至 ${end.getMonth() + 1}.${end.getDate()}`;

/** The coupon's name, unless it only says what it is worth. */
export const chatCouponTitle = (name: string | undefined, payload: JsonObject | undefined) =>
  couponDisplayTitle(name, {
    discountType: chatPayloadText(payload, 'discountType'),
    discountRateBasisPoints: chatPayloadInt(payload, 'discountRateBasisPoints'),
    fixedAmountCents: chatPayloadInt(payload, 'fixedAmountCents'),
  });

/**
 * Only `FIXED_AMOUNT` shows as an amount, and a missing or unknown type as a rate; the grant
 * card's `Discount` falls the other way. A missing amount becomes 0 and a missing rate 10,000
 * basis points, which is 100%.
 */
const discountText = (payload: JsonObject | undefined) =>
  chatPayloadText(payload, 'discountType') === 'FIXED_AMOUNT'
    ? yuanText(chatPayloadInt(payload, 'fixedAmountCents') ?? 0, 'even')
    : `${couponRateNumber(chatPayloadInt(payload, 'discountRateBasisPoints') ?? 10_000)}折`;
