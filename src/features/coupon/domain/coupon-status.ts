import type { CustomerCouponModel, SentCouponGrantModel } from '#api/customer-coupons-models.ts';

/** What a coupon can do for its owner at a moment. `locked`: an order is using it. */
export type WalletCouponStatus =
  'available' | 'scheduled' | 'unavailable' | 'locked' | 'used' | 'cancelled' | 'expired';

/** A technician's own coupon that says for no technician whom it counts for: nobody can use it. */
export const missingWorkerBinding = ({ source, lockedWorkerAccountId }: CustomerCouponModel) =>
  source === 'WORKER_ISSUE' && !lockedWorkerAccountId?.trim();

export function walletStatusAt(coupon: CustomerCouponModel, now: Date): WalletCouponStatus {
  const { status, validFrom, validUntil, templateStatus = 'ACTIVE' } = coupon;
  if (status === 'LOCKED') return 'locked';
  if (status === 'USED') return 'used';
  if (status === 'CANCELLED') return 'cancelled';
  if (status !== 'AVAILABLE' || validUntil <= now) return 'expired';
  if (validFrom > now) return 'scheduled';
  return missingWorkerBinding(coupon) || templateStatus !== 'ACTIVE' ? 'unavailable' : 'available';
}

/** The coupons that are still good for something, the used ones and the lost ones, each in their order. */
export function groupWalletCoupons(coupons: readonly CustomerCouponModel[], now: Date) {
  const groups: [CustomerCouponModel[], CustomerCouponModel[], CustomerCouponModel[]] = [[], [], []];
  for (const coupon of coupons) groups[groupOf(walletStatusAt(coupon, now))].push(coupon);
  return groups;
}

function groupOf(status: WalletCouponStatus) {
  if (status === 'used') return 1;
  return status === 'cancelled' || status === 'expired' ? 2 : 0;
}

/** The status of a coupon that a technician has sent: one that nobody claimed in time has expired. */
export function grantStatusAt({ status, claimExpiresAt }: SentCouponGrantModel, now: Date) {
  return status === 'PENDING_CLAIM' && claimExpiresAt && claimExpiresAt < now ? 'EXPIRED' : status;
}
