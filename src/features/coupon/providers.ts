/** What other features and the app's root need of coupons. */
export {
  availableCustomerCouponsProvider,
  couponDeadlineReachedProvider,
  myCustomerCouponsProvider,
} from './application/customer-coupons.ts';
