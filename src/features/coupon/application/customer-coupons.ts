import { ServerClock } from '#api/client/server-clock.ts';
import type { CouponBooking } from '#api/customer-coupons-api.ts';
import { customerCouponRepositoryProvider } from '#api/endpoints.ts';
import { startLongTimer } from '#runtime/async/long-timer.ts';
import { lifecycle } from '#runtime/lifecycle.ts';
import { asyncProvider, family, provider } from '#runtime/providers/index.ts';
import { refreshAfterAbsence } from '#shared/application/refresh-after-absence.ts';
import { missingWorkerBinding } from '../domain/coupon-status.ts';

/** All coupons of the signed-in customer. They expire, and orders take them, without a word. */
export const myCustomerCouponsProvider = asyncProvider('myCustomerCoupons', (ref) => {
  refreshAfterAbsence(ref);
  return ref.watch(customerCouponRepositoryProvider).listMine();
});

/** The coupons that make a booking cheaper, with what they save. */
export const availableCustomerCouponsProvider = family((booking: CouponBooking) =>
  asyncProvider('availableCustomerCoupons', async (ref) => {
    const coupons = await ref.watch(customerCouponRepositoryProvider).listAvailable(booking);
    return coupons.filter((coupon) => !missingWorkerBinding(coupon));
  }),
);

/** Whether a moment that the backend has set is over. It turns true by itself. */
export const couponDeadlineReachedProvider = family((deadline: Date) =>
  provider('couponDeadlineReached', (ref) => {
    const remainingMs = deadline.getTime() - ServerClock.instance.now().getTime();
    if (remainingMs <= 0) return true;
    const lookAgain = () => ref.invalidateSelf();
    ref.onDispose(startLongTimer(remainingMs, lookAgain));
    ref.onDispose(ServerClock.instance.subscribe(lookAgain));
    // Timers may stand still while nobody sees the app.
    ref.onDispose(lifecycle.listen(lookAgain));
    return false;
  }),
);
