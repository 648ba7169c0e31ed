/** 平台券 and the like, at the start or in brackets: that says nothing to the customer. */
const issuerLabel =
  /(?:^[\s]*|[（(]\s*)(?:技师专用(?:券)?|技师专享(?:券)?|技师券|平台专用(?:券)?|平台专享(?:券)?|平台券)\s*(?:[）)]|$)/g;

/** A title that names a worth, such as ¥20代金券 or 8.5折券. */
const faceValueTitle =
  /^([¥￥]?)(\d+(?:\.\d+)?)\s*(折|元)?\s*(?:优惠券|折扣券|代金券|现金券|抵扣券|立减券|券)?$/;

/** A name or a description without the label of who issued the coupon. */
export const customerCouponText = (text = '') => text.replace(issuerLabel, '').trim();

/** What a coupon of an older kind is worth, as its title says: `¥20` or `7.5折`. */
export function legacyCouponFaceText(title: string) {
  const [, sign, figures, unit] = faceValueTitle.exec(title.trim()) ?? [];
  if (unit === '折') return `${figures}折`;
  return unit || sign ? `¥${figures}` : undefined;
}

interface CouponWorth {
  readonly discountType?: string | undefined;
  readonly discountRateBasisPoints?: number | undefined;
  readonly fixedAmountCents?: number | undefined;
}

/** The title, unless it only repeats the worth that stands beside it. */
export function couponDisplayTitle(
  title: string | undefined,
  { discountType, discountRateBasisPoints, fixedAmountCents }: CouponWorth,
) {
  const shown = title?.trim();
  if (!shown || shown === '优惠券') return undefined;
  const [, sign, figures, unit] = faceValueTitle.exec(shown) ?? [];
  if (figures === undefined) return shown;
  const worth = Number(figures);
  const repeatsWorth =
    discountType === 'PERCENTAGE'
      ? unit === '折' && worth === (discountRateBasisPoints ?? Number.NaN) / 1000
      : (unit || sign) && worth === (fixedAmountCents ?? Number.NaN) / 100;
  return repeatsWorth ? undefined : shown;
}
