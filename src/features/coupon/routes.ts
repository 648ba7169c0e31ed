import type { CustomerCouponModel } from '#api/customer-coupons-models.ts';
import type { Navigator } from '#runtime/navigation/index.ts';
import { comingPage } from '#shared/ui/states/coming-page.tsx';

/** A customer's coupons. */
export const openCouponWallet = (navigator: Navigator) => navigator.push(comingPage('优惠券'));

/** What was chosen of the offered coupons; without an id none is to be used. */
export interface CustomerCouponSelection {
  readonly couponId?: string;
}

/** Lets a customer choose a coupon for a booking; returns nothing when they go back. */
export const pickCoupon = (
  navigator: Navigator,
  _coupons: readonly CustomerCouponModel[],
  _selectedId?: string,
) => navigator.push<CustomerCouponSelection>(comingPage('选择优惠券'));

/** The coupons that a technician gives to customers. */
export const openWorkerCouponGrants = (navigator: Navigator) => navigator.push(comingPage('发券记录'));
