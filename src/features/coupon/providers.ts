/** What other features and the application's root need of coupons. */
export {
  availableCustomerCouponsProvider,
  couponDeadlineReachedProvider,
  myCustomerCouponsProvider,
} from './application/customer-coupons.ts';
