import { useEffect, useEffectEvent, useState } from 'react';
import { customerAddressesProvider } from '#features/address/providers.ts';
import { pickAddress } from '#features/address/routes.ts';
import { availableCustomerCouponsProvider } from '#features/coupon/providers.ts';
import { pickCoupon } from '#features/coupon/routes.ts';
import { bookingSlotsByDateProvider, bookingWorkersProvider } from '#features/workers/providers.ts';
import { pickWorker } from '#features/workers/routes.ts';
import { useBackGuard, useIsTop, useNavigator, useStillHere } from '#runtime/navigation/index.ts';
import { useContainer, useValue } from '#runtime/providers/index.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneTextLink } from '#shared/ui/buttons/corvane-text-link.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { type BookingRequest, createBooking, lookUpFailureText } from '../application/booking-controller.ts';
import { requireBookingSettings } from '../application/booking-settings.ts';
import { AvailabilityMessage } from './availability-message.tsx';
import { BookingAddressSection } from './booking-address-section.tsx';
import { BookingFeeDetails } from './booking-fee-details.tsx';
import { BookingOptionsCard } from './booking-options-card.tsx';
import { BookingSubmitBar } from './booking-submit-bar.tsx';
import { pickBookingTime } from './booking-time-picker.tsx';
import styles from './customer-booking-page.module.css';
import { CustomerFareDetailsPage } from './customer-fare-details-page.tsx';
import { showCustomerOrderNoticeSheet } from './customer-order-notice-sheet.tsx';
import { editRemark } from './customer-order-remark-page.tsx';
import { ServiceSummary } from './service-summary.tsx';
import { useBookingSubmission } from './use-booking-submission.tsx';
import { showWorkerAddressConflict } from './worker-address-conflict.tsx';

const say = (message: string) => CorvaneToast.show(message);
const showFailure = (error: unknown) => say(lookUpFailureText(error));

/** Where a customer books one service: who comes, where to, when, and what it costs. */
export function CustomerBookingPage({ request }: { request: BookingRequest }) {
  const providers = useContainer();
  const navigator = useNavigator();
  const isStillHere = useStillHere();
  const isTop = useIsTop();
  const [booking] = useState(() => createBooking(request));
  const state = useValue(booking);
  const { draft, service, fare, coupons, usableCoupons, leadMinutes, notice, isOutOfReach } = state;
  const { address, worker, date, startTime, quantity } = draft;
  const controller = () => providers.notifier(booking);
  const submission = useBookingSubmission(booking);
  const [areFeesOpen, setFeesOpen] = useState(false);

  useEffect(() => {
    if (notice) say(notice.message);
  }, [notice]);
  useBackGuard(() => {
    setFeesOpen(false);
    return !areFeesOpen;
  });

  const chooseWorker = useAction(async () => {
    // The tap may have come before the addresses.
    await providers.outcome(customerAddressesProvider).catch(() => undefined);
    if (!isStillHere()) return;
    if (!providers.read(booking).draft.address?.locationReady) {
      return say('请先选择服务项目和可定位的服务地址');
    }
    const chosen = await pickWorker(navigator, providers.read(booking).service);
    if (chosen && isStillHere()) controller().chooseWorker(chosen);
  }, showFailure);

  /** Until the technician comes to the address, or the customer has given up one of them. */
  const chooseAddress = useAction(async () => {
    for (;;) {
      const chosen = await pickAddress(navigator, providers.read(booking).draft.address?.id);
      if (!chosen || !isStillHere() || (await controller().moveTo(chosen)) || !isStillHere()) return;
      const current = providers.read(booking).draft.worker;
      const answer = current && (await showWorkerAddressConflict(navigator, current, chosen));
      if (!answer || !isStillHere()) return;
      if (answer === 'replaceWorker') {
        controller().dropWorker();
        controller().placeAt(chosen);
        return chooseWorker.run();
      }
    }
  }, showFailure);

  const settleConflict = useAction(async () => {
    if (!worker || !address) return;
    const answer = await showWorkerAddressConflict(navigator, worker, address);
    if (!answer || !isStillHere()) return;
    if (answer === 'reselectAddress') return chooseAddress.run();
    controller().dropWorker();
    return chooseWorker.run();
  });
  const askAboutConflict = useEffectEvent(() => void settleConflict.run());
  useEffect(() => {
    if (isOutOfReach) askAboutConflict();
  }, [isOutOfReach]);

  const chooseTime = useAction(async () => {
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
    if (!isStillHere()) return;
    if (slots?.size === 0) return say('该服务技师未来五天暂无可接时段');
    const chosen = await pickBookingTime(navigator, { date, startTime, leadMinutes, slots });
    if (!chosen || !isStillHere()) return;
    // Also for the same time: the technician may have become free since it was looked up.
    providers.invalidate(bookingWorkersProvider);
    controller().choose(chosen);
  }, showFailure);

  const chooseCoupon = useAction(async () => {
    if (coupons.hasError) return providers.reset(availableCustomerCouponsProvider);
    if (coupons.loading || usableCoupons.length === 0) return;
    const selection = await pickCoupon(navigator, usableCoupons, draft.couponId);
    if (selection && isStillHere()) controller().choose({ couponId: selection.couponId });
  });

  const writeRemark = useAction(async () => {
    const customerRemark = await editRemark(navigator, draft.customerRemark);
    if (customerRemark !== undefined && isStillHere()) controller().choose({ customerRemark });
  });

  // The row shows its failure.
  const retryFare = () =>
    void controller()
      .refreshFare()
      .catch(() => undefined);
  const explainFare = () => {
    if (!fare || fare.loading) return;
    if (fare.hasError) retryFare();
    else if (fare.value) {
      const page = <CustomerFareDetailsPage estimate={fare.value} startTime={startTime} />;
      void navigator.push(page, { name: 'fareDetails' });
    }
  };

  const readNotice = useAction(
    async () => {
      const { customerUnreachablePolicy } = await requireBookingSettings(providers);
      if (isStillHere()) await showCustomerOrderNoticeSheet(navigator, customerUnreachablePolicy);
    },
    () => say('下单规则加载失败，请稍后重试'),
  );

  const submit = () => {
    if (readNotice.isBusy) return;
    // The sheet for another time is about to open.
    if (chooseTime.isBusy) say('正在确认服务技师档期，请稍后再试');
    else void submission.run(state);
  };

  return (
    <CorvanePage
      appBar={<CorvaneAppBar title="预约服务" />}
      bottomBar={
        <BookingSubmitBar
          payableCents={state.payableCents}
          isBusy={submission.isBusy && isTop}
          areFeesOpen={areFeesOpen}
          onToggleFees={() => setFeesOpen(!areFeesOpen)}
          onSubmit={submit}
        />
      }
      className={styles.body}
    >
      {/* What is being sent stays as the customer saw it. */}
      <div className={styles.form} inert={submission.isBusy}>
        <BookingAddressSection
          address={address}
          isLoading={state.isAddressBusy}
          onTap={() => void chooseAddress.run()}
        />
        <ServiceSummary
          service={service}
          services={state.services}
          quantity={quantity}
          onQuantityChanged={(value) => controller().changeQuantity(value)}
          onServiceSelected={(selected) => controller().chooseService(selected)}
        />
        <BookingOptionsCard
          booking={state}
          isTimeLoading={chooseTime.isBusy && isTop}
          onWorker={() => void chooseWorker.run()}
          onTime={() => void chooseTime.run()}
          onTravelMode={(travelMode) => controller().choose({ travelMode })}
          onFare={explainFare}
          onCoupon={() => void chooseCoupon.run()}
          onRemark={() => void writeRemark.run()}
        />
        <p className={styles.noticeLink}>
          下单前请仔细阅读
          <CorvaneTextLink
            label="《下单须知》"
            className={styles.link}
            onPressed={() => void readNotice.run()}
          />
        </p>
        <AvailabilityMessage booking={state} onRetry={() => providers.reset(bookingWorkersProvider)} />
      </div>
      <BookingFeeDetails booking={state} isOpen={areFeesOpen} onClose={() => setFeesOpen(false)} />
    </CorvanePage>
  );
}
