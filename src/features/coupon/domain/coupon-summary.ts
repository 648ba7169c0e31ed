import type { CustomerCouponModel } from '#api/customer-coupons-models.ts';
import { dottedDateText } from '#shared/format/dates.ts';
import { couponRateNumber, yuanText } from '#shared/format/money.ts';
import { customerCouponText } from './coupon-texts.ts';

/** A name that says nothing but that this is a coupon. */
const genericName =
  /^(?:[¥￥]?\d+(?:\.\d+)?\s*(?:元|折)\s*)?(?:优惠券|折扣券|代金券|现金券|抵扣券|满减券|立减券|券)$/;

/** What a coupon says about itself. While a booking is made it also says what it saves there. */
export function couponSummary(coupon: CustomerCouponModel, now: Date, bookingMode: boolean) {
  const { lockedWorkerAccountId, lockedWorkerName, validFrom, validUntil } = coupon;
  const threshold = thresholdText(coupon);
  const name = customerCouponText(coupon.name);
  const title = name && !genericName.test(name) ? name : threshold;
  const scope = lockedWorkerAccountId && `仅限${lockedWorkerName?.trim() || '指定技师'}的服务`;
  const description = customerCouponText(coupon.description);
  const isSaidBefore = [title, name, scope].includes(description);
  const start = validFrom > now ? `${dottedDateText(validFrom)} 起可用，至 ` : '有效期至 ';
  return {
    title,
    scope,
    description: isSaidBefore ? '' : description,
    rules: [
      ...([title, description].includes(threshold) ? [] : [threshold]),
      ...savingRules(coupon, bookingMode),
    ].join(' · '),
    validity: start + dottedDateText(validUntil),
  };
}

const thresholdText = ({ minimumServiceAmountCents }: CustomerCouponModel) =>
  minimumServiceAmountCents < 1 ? '无门槛' : `满${yuanText(minimumServiceAmountCents, 'even')}可用`;

function savingRules(coupon: CustomerCouponModel, bookingMode: boolean): string[] {
  const { discountRateBasisPoints = 10_000, maxDiscountCents, fixedAmountCents } = coupon;
  const savingCents = coupon.estimatedDiscountCents ?? 0;
  const saving = `本次可省${yuanText(savingCents, 'even')}`;
  if (coupon.discountType === 'PERCENTAGE') {
    return [
      ...(bookingMode ? [`${couponRateNumber(discountRateBasisPoints)}折`] : []),
      ...(maxDiscountCents === undefined ? [] : [`最高减${yuanText(maxDiscountCents, 'even')}`]),
      ...(bookingMode ? [saving] : []),
    ];
  }
  if (!bookingMode || savingCents === fixedAmountCents) return [];
  return [...(fixedAmountCents === undefined ? [] : [`面值${yuanText(fixedAmountCents, 'even')}`]), saving];
}
