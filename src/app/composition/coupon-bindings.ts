import { customerCouponRepositoryProvider } from '#features/coupon/providers.ts';
import { type Binding, override } from '#runtime/providers/index.ts';
import type { Network } from './network-bindings.ts';

export const couponBindings = ({ signedIn }: Network): readonly Binding[] => [
  override(
    customerCouponRepositoryProvider,
    signedIn(async () => (await import('#api/customer-coupons-api.ts')).CustomerCouponsApi),
  ),
];
