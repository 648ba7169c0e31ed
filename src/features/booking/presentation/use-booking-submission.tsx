/*
 * Connects the submission of a booking to the page it is made on. `BookingSubmission` decides the
 * steps, and the callbacks given to it here do what needs a screen: toasts, phone binding, the
 * payment sheet, the payment itself, the friend's page and the success dialog. A successful
 * payment shows the dialog first and goes on to the orders once it has closed.
 */
import { useState } from 'react';
import type { CustomerOrderCheckoutModel } from '#api/customer-orders-models.ts';
import { openOrders } from '#features/order-pages/routes.ts';
import { usePhoneBindingGate } from '#features/profile/views.ts';
import { type Navigator, routeStackProvider, useRoute } from '#runtime/navigation/index.ts';
import { type NotifierProvider, useProviders } from '#runtime/providers/index.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { CorvaneAlertDialog } from '#shared/ui/dialogs/corvane-alert-dialog.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import type { BookingController, BookingState } from '../application/booking-controller.ts';
import { BookingSubmission } from '../application/booking-submission.ts';
import { launchCustomerPayment } from './launch-customer-payment.ts';
import { showBookingPaymentMethodSheet } from './payment-method-sheet.tsx';
import { openCustomerFriendPayPage } from './use-unpaid-order.tsx';

/** What 立即支付 does, one run at a time. */
export function useBookingSubmission(booking: NotifierProvider<BookingController>) {
  const providers = useProviders();
  const route = useRoute();
  const phoneGate = usePhoneBindingGate();
  // The initializer gives the mounted page one submission that lasts across renders. Its callbacks
  // keep the route, providers and phone gate of the first render; values of later renders don't
  // reach them, so what changes must be read when called or come in through `submit`.
  const [submission] = useState(() => {
    const leaveForOrders = () => {
      // Whoever has gone on to another page meanwhile may be writing there.
      if (!route.isCurrent()) return void route.close();
      const stack = providers.notifier(routeStackProvider);
      // Clears the stack before the orders open, so that going back from them leads to the first
      // page and not to the finished booking. The other way round, the orders would be popped as
      // well.
      stack.popToFirst();
      void openOrders(stack);
    };
    return new BookingSubmission(providers, booking, {
      isOpen: () => route.isOpen(),
      // Differs from `isOpen` while another page or dialog lies over the booking: it is then still
      // open, but not current.
      isCurrent: () => route.isCurrent(),
      say: (message) => CorvaneToast.show(message),
      offerPhoneBinding: phoneGate.handlePhoneBindingRequired,
      choosePayment: (payableCents, worker, last) => {
        // Asked for when the sheet opens, so the options fit the technician passed in and the
        // booking as it is then.
        const options = providers.notifier(booking).paymentOptionsOf(worker);
        return showBookingPaymentMethodSheet(route, payableCents, last, options);
      },
      launchPayment: (checkout) => launchCustomerPayment(providers, route, checkout),
      askFriend: (orderId, workerNo) => openCustomerFriendPayPage(route, orderId, workerNo),
      showSuccess: (checkout) => void showPaymentSuccess(route, checkout).then(leaveForOrders),
      openOrders: leaveForOrders,
    });
  });
  return useAction((shown: BookingState) => submission.submit(shown));
}

/**
 * Can't be dismissed, because the way to the orders hangs on the promise of this push, which the
 * button settles by closing the dialog.
 */
const showPaymentSuccess = (navigator: Navigator, { orderNo }: CustomerOrderCheckoutModel) =>
  navigator.push(<PaymentSuccess orderNo={orderNo} />, {
    kind: 'dialog',
    name: 'paymentSuccess',
    dismissible: false,
  });

function PaymentSuccess({ orderNo }: { orderNo: string }) {
  // The dialog's own route, not the booking's: closing it leaves the booking page in place for
  // `leaveForOrders` to deal with.
  const route = useRoute();
  return (
    <CorvaneAlertDialog
      icon={<CorvaneIcon icon="success" size={42} />}
      title="支付成功"
      actions={<CorvaneButton label="查看订单" onPressed={() => route.close()} />}
    >
      {`订单 ${orderNo} 已进入待接单，请等待技师确认。`}
    </CorvaneAlertDialog>
  );
}
