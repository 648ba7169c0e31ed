import type { CustomerCouponModel } from '#api/customer-coupons-models.ts';
import { lazyPage, type Navigator } from '#runtime/navigation/index.ts';

const walletPage = lazyPage(() =>
  import('./presentation/customer-coupon-wallet-page.tsx').then((module) => module.CustomerCouponWalletPage),
);
const pickerPage = lazyPage(() =>
  import('./presentation/customer-coupon-picker-page.tsx').then((module) => module.CustomerCouponPickerPage),
);
const grantsPage = lazyPage(() =>
  import('./presentation/worker-coupon-grants-page.tsx').then((module) => module.WorkerCouponGrantsPage),
);

/** A customer's coupons. */
export const openCouponWallet = (navigator: Navigator) =>
  navigator.push(walletPage(), { name: 'couponWallet' });

/** What was chosen of the offered coupons; without an id none is to be used. */
export interface CustomerCouponSelection {
  readonly couponId?: string;
}

/** Lets a customer choose a coupon for a booking; returns nothing when they go back. */
export const pickCoupon = (
  navigator: Navigator,
  coupons: readonly CustomerCouponModel[],
  selectedId?: string,
) => navigator.push<CustomerCouponSelection>(pickerPage({ coupons, selectedId }), { name: 'couponPicker' });

/** The coupons that a technician gives to customers. */
export const openWorkerCouponGrants = (navigator: Navigator) =>
  navigator.push(grantsPage(), { name: 'workerCouponGrants' });
