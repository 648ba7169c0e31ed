import type { CouponBooking, CustomerCouponsApi } from '#api/customer-coupons-api.ts';
import type { SignedIn } from '#api/deferred-endpoint.ts';
import { port } from '#runtime/providers/index.ts';

/** The customer's coupons, and those that technicians give away. */
export type CustomerCouponRepository = SignedIn<CustomerCouponsApi>;

/** The booking for which coupons are looked up. */
export type CustomerCouponQuery = CouponBooking;

export const customerCouponRepositoryProvider = port<CustomerCouponRepository>('CustomerCouponRepository');
