import {
  type CustomerOrderCheckoutModel,
  type PaymentClientScene,
  paymentSucceeded,
} from '#api/customer-orders-models.ts';
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { customerOrderRepositoryProvider } from '#features/orders/providers.ts';
import { BusySet } from '#runtime/async/busy-set.ts';
import { asyncProvider, family, Notifier, notifier } from '#runtime/providers/index.ts';
import {
  bookingPaymentSelection,
  CustomerPaymentLaunchException,
  type CustomerPaymentLaunchResult,
  type PaymentSelection,
} from '../domain/payment.ts';

/** Asks the backend how the payment of an order stands. */
export type QueryPayment = (orderId: string) => Promise<CustomerOrderCheckoutModel>;

/**
 * Pays for orders that exist, or cancels them unpaid. Its state is the ids of the orders for which one of these runs,
 * on whatever page: another one for the same order does nothing and returns nothing.
 */
export class CustomerCheckoutController extends Notifier<ReadonlySet<string>> {
  readonly #running = new BusySet<string>((orderIds) => {
    this.state = orderIds;
  });

  build() {
    return this.#running.keys;
  }

  runUnpaidOrderAction<T>(orderId: string, action: () => Promise<T>): Promise<T | undefined> {
    return this.#running.run(orderId, action);
  }

  readonly refreshPayment: QueryPayment = (orderId) =>
    this.ref.read(customerOrderRepositoryProvider).queryPayment(orderId);

  /** Begins a payment and launches it, unless the customer has left meanwhile. */
  pay(
    isStillWanted: () => boolean,
    launch: (checkout: CustomerOrderCheckoutModel) => Promise<CustomerPaymentLaunchResult>,
    orderId: string,
    scene: PaymentClientScene,
  ): Promise<CustomerPaymentLaunchResult | undefined> {
    return this.runUnpaidOrderAction(orderId, async () => {
      const orders = this.ref.read(customerOrderRepositoryProvider);
      const checkout = await orders.initiatePayment(orderId, scene);
      return isStillWanted() ? launch(checkout) : undefined;
    });
  }

  cancelUnpaid(orderId: string): Promise<FulfillmentOrderModel | undefined> {
    return this.runUnpaidOrderAction(orderId, () =>
      this.ref.read(customerOrderRepositoryProvider).cancelUnpaid(orderId),
    );
  }

  /** What can be chosen to pay an order with. */
  async selection(orderId: string, workerNo: string): Promise<PaymentSelection> {
    const orders = this.ref.read(customerOrderRepositoryProvider);
    const [options, checkout] = await Promise.all([
      orders.paymentOptions(workerNo),
      orders.getPayment(orderId),
    ]);
    if (checkout.status !== 'PENDING_PAYMENT' || paymentSucceeded(checkout)) {
      throw new CustomerPaymentLaunchException('ORDER_NOT_PAYABLE', '订单状态已更新，请返回订单页刷新');
    }
    return bookingPaymentSelection(options, checkout.paidTotalCents, checkout.payment?.clientScene);
  }
}

export const customerCheckoutProvider = notifier(
  'customerCheckout',
  () => new CustomerCheckoutController(),
  // What it guards goes on when its page has closed.
  { keep: 'untilSignOut' },
);

/** The ways in which a technician can be paid. Each opened page asks again, and names itself for that. */
export const customerPaymentOptionsProvider = family(
  ({ workerNo }: { readonly pageSession: object; readonly workerNo: string }) =>
    asyncProvider(
      'customerPaymentOptions',
      (ref) => ref.watch(customerOrderRepositoryProvider).paymentOptions(workerNo),
      { retry: false },
    ),
);
