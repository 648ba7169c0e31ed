import {
  dropped,
  integer,
  type ModelOf,
  optional,
  record,
  text,
  timestamp,
  wholeNumber,
  withDefault,
} from './json/index.ts';

/**
 * `FIXED_AMOUNT` takes an amount off, `PERCENTAGE` leaves a rate of the price to pay: 8500 basis points are 85 %.
 * Amounts are in cents.
 */
const discount = {
  discountType: text,
  fixedAmountCents: optional(wholeNumber),
  discountRateBasisPoints: optional(wholeNumber),
  maxDiscountCents: optional(wholeNumber),
  minimumServiceAmountCents: wholeNumber,
};

/** A coupon in the customer's wallet. */
export const CustomerCouponModel = record({
  id: text,
  code: dropped(text),
  name: text,
  description: optional(text),
  ...discount,
  /** For the booking that was asked about. */
  estimatedDiscountCents: optional(wholeNumber),
  validFrom: timestamp,
  validUntil: timestamp,
  /** The one technician for whom it counts. */
  lockedWorkerName: optional(text),
  lockedWorkerAccountId: optional(text),
  lockedWorkerNo: optional(text),
  /** `AVAILABLE`, `LOCKED`, `USED`, `CANCELLED`. */
  status: withDefault(text, 'AVAILABLE'),
  /** `ACTIVE` while coupons of its kind can be used. */
  templateStatus: optional(text),
  /** `ADMIN_GRANT` or `WORKER_ISSUE`. */
  source: withDefault(text, 'ADMIN_GRANT'),
});
export type CustomerCouponModel = ModelOf<typeof CustomerCouponModel>;

/** A kind of coupon that a technician may give to the customer of a conversation. */
export const IssuableCouponTemplateModel = record({
  id: text,
  name: text,
  description: dropped(optional(text)),
  ...discount,
  validityType: dropped(optional(text)),
  validFrom: dropped(optional(timestamp)),
  validUntil: optional(timestamp),
  /** Instead of a fixed end. */
  validDaysAfterReceipt: optional(wholeNumber),
  availabilityStatus: withDefault(text, 'AVAILABLE'),
  claimedCount: withDefault(wholeNumber, 0),
  pendingCount: dropped(optional(wholeNumber)),
  perCustomerLimit: withDefault(wholeNumber, 1),
});
export type IssuableCouponTemplateModel = ModelOf<typeof IssuableCouponTemplateModel>;

export const canIssue = ({ availabilityStatus }: IssuableCouponTemplateModel) =>
  availabilityStatus === 'AVAILABLE';

/** A coupon that a technician offered to a customer. */
export const SentCouponGrantModel = record({
  id: text,
  templateName: text,
  discountType: optional(text),
  fixedAmountCents: optional(integer),
  discountRateBasisPoints: optional(integer),
  customerName: text,
  /** `PENDING_CLAIM`, `CLAIMED`, `CANCELLED`, `EXPIRED`. */
  status: text,
  /** Of the claimed coupon, such as `USED`. */
  couponStatus: optional(text),
  claimExpiresAt: optional(timestamp),
  createdAt: timestamp,
});
export type SentCouponGrantModel = ModelOf<typeof SentCouponGrantModel>;

export const ClaimedCouponModel = record({ couponId: text, grantId: dropped(text) });
export type ClaimedCouponModel = ModelOf<typeof ClaimedCouponModel>;
