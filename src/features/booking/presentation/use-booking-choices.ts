/*
 * Leads the customer through choosing an address, technician, time, coupon and remark, and settles
 * a technician and address that don't go together. An action typically awaits a page or sheet
 * opened from the booking's route, then hands the answer to the controller, whose new state comes
 * back through `useValue`. A refused address leads to the question in two ways: `chooseAddress`
 * asks at once if the page is uncovered, or else places the address and lets the effect ask on
 * return. Some answers run a further action, so an action may start before the page has rendered
 * again.
 */
import { useEffect, useEffectEvent, useRef } from 'react';
import { pickAddress } from '#features/address/routes.ts';
import { availableCustomerCouponsProvider } from '#features/coupon/providers.ts';
import { pickCoupon } from '#features/coupon/routes.ts';
import { bookingSlotsByDateProvider, bookingWorkersProvider } from '#features/workers/providers.ts';
import { pickWorker } from '#features/workers/routes.ts';
import { useIsTop, useRoute } from '#runtime/navigation/index.ts';
import { type NotifierProvider, useProviders, useValue } from '#runtime/providers/index.ts';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { type BookingController, lookUpFailureText } from '../application/booking-controller.ts';
import { pickBookingTime } from './booking-time-picker.tsx';
import { editRemark } from './customer-order-remark-page.tsx';
import { showWorkerAddressConflict } from './worker-address-conflict.tsx';

const showFailure = (error: unknown) => CorvaneToast.show(lookUpFailureText(error));

/** What the customer chooses on other pages and sheets: each choice opens its own, and goes into the booking. */
export function useBookingChoices(booking: NotifierProvider<BookingController>) {
  const providers = useProviders();
  const route = useRoute();
  const { draft, service, coupons, usableCoupons, leadMinutes, isOutOfReach } = useValue(booking);
  const { address, worker, date, startTime, quantity } = draft;
  const controller = () => providers.notifier(booking);

  const chooseWorker = useAction(async () => {
    // Read from the provider and not from the rendered `draft`: `chooseAddress` runs this right
    // after `placeAt`, when the draft in this closure is still the one from before.
    if (!providers.read(booking).draft.address?.locationReady) {
      return CorvaneToast.show('请先选择服务项目和可定位的服务地址');
    }
    const chosen = await pickWorker(route, providers.read(booking).service);
    if (chosen) controller().chooseWorker(chosen);
  }, showFailure);

  /** Until the technician comes to the address, or the customer has given up one of them. */
  const chooseAddress = useAction(async () => {
    // Another turn comes only from the answer `reselectAddress`, which opens the address page
    // again. Closing that page, an address the technician comes to, or any other way out returns.
    for (;;) {
      const chosen = await pickAddress(route, providers.read(booking).draft.address?.id);
      if (!chosen || (await controller().moveTo(chosen))) return;
      // Whoever answers a message meanwhile would pay for a visit to the old address: they are asked once they are back.
      if (route.isOpen() && !route.isCurrent()) return controller().placeAt(chosen);
      // Read again because the booking may have changed during the awaits above. With no
      // technician there is nobody to ask about, and the action ends.
      const current = providers.read(booking).draft.worker;
      const answer = current && (await showWorkerAddressConflict(route, current, chosen));
      if (!answer) return;
      if (answer === 'replaceWorker') {
        // The technician goes before the new address comes in, so that the refused pair doesn't
        // stand in the draft and raise the question a second time.
        controller().dropWorker();
        controller().placeAt(chosen);
        return chooseWorker.run();
      }
    }
  }, showFailure);

  // For a pair that is already in the draft. Unlike in `chooseAddress`, the address needs no
  // placing, so replacing the technician only drops the old one and opens the choice of another.
  const settleConflict = useAction(async () => {
    if (!worker || !address) return;
    const answer = await showWorkerAddressConflict(route, worker, address);
    if (!answer) return;
    if (answer === 'reselectAddress') return chooseAddress.run();
    controller().dropWorker();
    return chooseWorker.run();
  });
  // Lets the effect run the latest `settleConflict`, with the current technician and address,
  // without depending on it and running again at each render.
  const askAboutConflict = useEffectEvent(() => void settleConflict.run());
  // A string names the pair, so an equal pair compares equal across renders: technician W1 and
  // address far give `W1:far`. It is `false` while the address is within reach.
  const conflict = isOutOfReach && `${worker?.workerNo}:${address?.id}`;
  const isTop = useIsTop();
  const lastConflict = useRef<typeof conflict>(false);
  // It comes by itself, so it waits until the customer is back on the page, and comes once.
  useEffect(() => {
    if (!isTop || conflict === lastConflict.current) return;
    // Recorded only on top, so a conflict that arises under another page is still new on return.
    // `false` is recorded too: after `W1:far`, `false`, `W1:far`, the customer is asked again.
    lastConflict.current = conflict;
    if (conflict) askAboutConflict();
  }, [conflict, isTop]);

  const chooseTime = useAction(async () => {
    // Free slots depend on both technician and address. If either is missing, `slots` stays
    // undefined and the time picker opens without them; only a loaded but empty result ends in the
    // notice.
    const slots =
      worker && address
        ? await providers.refresh(
            bookingSlotsByDateProvider({
              workerNo: worker.workerNo,
              addressId: address.id,
              serviceItemId: service.id,
              quantity,
            }),
          )
        : undefined;
    if (slots?.size === 0) return { notice: '该服务技师未来五天暂无可接时段' };
    const chosen = await pickBookingTime(route, { date, startTime, leadMinutes, slots });
    if (!chosen) return;
    // Also for the same time: the technician may have become free since it was looked up.
    providers.invalidate(bookingWorkersProvider);
    controller().chooseTime(chosen);
  }, showFailure);

  const chooseCoupon = useAction(async () => {
    // After a failed load, a tap loads the coupons again in place of opening the choice.
    if (coupons.hasError) return providers.invalidate(availableCustomerCouponsProvider);
    if (coupons.loading || usableCoupons.length === 0) return;
    const selection = await pickCoupon(route, usableCoupons, draft.couponId);
    // Tests the selection and not its `couponId`, so a selection without an id is still written to
    // the booking, while closing the page changes nothing.
    if (selection) controller().choose({ couponId: selection.couponId });
  });

  const writeRemark = useAction(async () => {
    const customerRemark = await editRemark(route, draft.customerRemark);
    // Only `undefined` means no answer. An empty remark is written, which is how a customer clears
    // an earlier one.
    if (customerRemark !== undefined) controller().choose({ customerRemark });
  });

  return {
    address: chooseAddress,
    worker: chooseWorker,
    time: chooseTime,
    coupon: chooseCoupon,
    remark: writeRemark,
  };
}
