/*
 * Puts the booking page together around one booking provider that is made when the page mounts.
 * Its state goes down to the sections, and changes come back through the notifier or the hooks for
 * choices, after which the page renders again with the new state. Paying goes through the
 * submission hook, which makes the form inert while it is busy.
 */
import { useEffect, useState } from 'react';
import { useBackGuard, useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { type BookingRequest, createBooking } from '../application/booking-controller.ts';
import { requireBookingSettings } from '../application/booking-settings.ts';
import { isBeingLoaded } from '../domain/customer-booking-draft.ts';
import { AvailabilityMessage } from './availability-message.tsx';
import { BookingAddressSection } from './booking-address-section.tsx';
import { BookingFeeDetails } from './booking-fee-details.tsx';
import { BookingOptionsCard } from './booking-options-card.tsx';
import { BookingSubmitBar } from './booking-submit-bar.tsx';
import styles from './customer-booking-page.module.css';
import { CustomerFareDetailsPage } from './customer-fare-details-page.tsx';
import { showCustomerOrderNoticeSheet } from './customer-order-notice-sheet.tsx';
import { ServiceSummary } from './service-summary.tsx';
import { useBookingChoices } from './use-booking-choices.ts';
import { useBookingSubmission } from './use-booking-submission.tsx';

const say = (message: string) => CorvaneToast.show(message);

/** Where a customer books one service: who comes, where to, when, and what it costs. */
export function CustomerBookingPage({ request }: { request: BookingRequest }) {
  const providers = useProviders();
  const route = useRoute();
  // The function keeps one provider for the life of the page. Made on each render, it would start
  // again with a new booking and lose the draft. A different request on a later render is not
  // taken up.
  const [booking] = useState(() => createBooking(request));
  const state = useValue(booking);
  const { draft, service, fare, notice } = state;
  // Looks the notifier up when something is pressed, not while rendering.
  const controller = () => providers.notifier(booking);
  const choices = useBookingChoices(booking);
  const submission = useBookingSubmission(booking);
  // Kept here because three places change it: the bar toggles it, the panel closes it, and so does
  // going back.
  const [areFeesOpen, setFeesOpen] = useState(false);

  // Depends on the notice object and not on its text: a render with the same notice stays silent,
  // while a new notice with the same words is shown again.
  useEffect(() => {
    if (notice) say(notice.message);
  }, [notice]);
  useBackGuard(() => {
    setFeesOpen(false);
    // This is still the value from the render, untouched by the call above: false if the panel was
    // open and has just been told to close, true if there was nothing to close.
    return !areFeesOpen;
  });

  // The row shows its failure.
  const retryFare = useAction(
    () => controller().refreshFare(),
    () => {},
  );
  // A tap on the fare row does one of three things: nothing without a fare or while it loads, a
  // new request after a failure, and otherwise the details page.
  const explainFare = () => {
    if (!fare || isBeingLoaded(fare)) return;
    if (fare.hasError) void retryFare.run();
    else if (fare.value) {
      // The page gets the estimate and the time of this render, so the two belong together and
      // stay as they were if the draft changes later.
      const page = <CustomerFareDetailsPage estimate={fare.value} startTime={draft.startTime} />;
      void route.push(page, { name: 'fareDetails' });
    }
  };

  // The settings are needed before the sheet can open, as its text depends on the policy in them.
  // The second function answers for a failure of either step.
  const readNotice = useAction(
    async () => {
      const { customerUnreachablePolicy } = await requireBookingSettings(providers);
      await showCustomerOrderNoticeSheet(route, customerUnreachablePolicy);
    },
    () => say('下单规则加载失败，请稍后重试'),
  );

  // Pressing pay while the order notice is loading or open is ignored without a word, but a time
  // still being looked up gets a message, since the customer cannot otherwise tell why nothing
  // happens. Otherwise the state of this render is sent, which is the one on screen.
  const submit = () => {
    if (readNotice.isBusy) return;
    // The sheet for another time is about to open.
    if (choices.time.isBusy) say('正在确认服务技师档期，请稍后再试');
    else void submission.run(state);
  };

  return (
    <CorvanePage
      appBar={<CorvaneAppBar title="预约服务" />}
      bottomBar={
        <BookingSubmitBar
          payableCents={state.payableCents}
          isBusy={submission.isBusy}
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
          address={draft.address}
          isLoading={state.isAddressBusy}
          onTap={() => void choices.address.run()}
        />
        <ServiceSummary
          service={service}
          services={state.services}
          quantity={draft.quantity}
          onQuantityChanged={(value) => controller().changeQuantity(value)}
          onServiceSelected={(selected) => controller().chooseService(selected)}
        />
        <BookingOptionsCard
          booking={state}
          isFareAskedAgain={retryFare.isBusy}
          onWorker={() => void choices.worker.run()}
          onTime={() => void choices.time.run()}
          onTravelMode={(travelMode) => controller().choose({ travelMode })}
          onFare={explainFare}
          onCoupon={() => void choices.coupon.run()}
          onRemark={() => void choices.remark.run()}
        />
        <CorvanePressable
          className={styles.noticeLink}
          onPressed={readNotice.isBusy ? undefined : () => void readNotice.run()}
          testId="bookingOrderNoticeLink"
        >
          下单前请仔细阅读<span className={styles.link}>《下单须知》</span>
        </CorvanePressable>
        <AvailabilityMessage booking={state} />
      </div>
      <BookingFeeDetails booking={state} isOpen={areFeesOpen} onClose={() => setFeesOpen(false)} />
    </CorvanePage>
  );
}
