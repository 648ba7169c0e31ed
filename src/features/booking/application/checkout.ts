import {
  type CustomerOrderCheckoutModel,
  type PaymentClientScene,
  paymentSucceeded,
} from '#api/customer-orders-models.ts';
import { customerOrderChanges, customerOrderRepositoryProvider } from '#features/orders/providers.ts';
import { asyncProvider, family, type Providers } from '#runtime/providers/index.ts';
import {
  bookingPaymentSelection,
  CustomerPaymentLaunchException,
  type CustomerPaymentLaunchResult,
  type PaymentSelection,
} from '../domain/payment.ts';

/** Asks the backend how the payment of an order stands. */
export type QueryPayment = (orderId: string) => Promise<CustomerOrderCheckoutModel>;

/** Begins a payment and launches it. Nothing else can be done with the order meanwhile. */
export const payOrder = (
  providers: Providers,
  orderId: string,
  scene: PaymentClientScene,
  launch: (checkout: CustomerOrderCheckoutModel) => Promise<CustomerPaymentLaunchResult>,
) =>
  providers.notifier(customerOrderChanges({ orderId })).run(async () => {
    const checkout = await providers.read(customerOrderRepositoryProvider).initiatePayment(orderId, scene);
    return launch(checkout);
  });

/** What can be chosen to pay an order with. */
export async function paymentSelection(
  providers: Providers,
  orderId: string,
  workerNo: string,
): Promise<PaymentSelection> {
  const orders = providers.read(customerOrderRepositoryProvider);
  const [options, checkout] = await Promise.all([
    orders.paymentOptions(workerNo),
    orders.getPayment(orderId),
  ]);
  if (checkout.status !== 'PENDING_PAYMENT' || paymentSucceeded(checkout)) {
    throw new CustomerPaymentLaunchException('ORDER_NOT_PAYABLE', '订单状态已更新，请返回订单页刷新');
  }
  return bookingPaymentSelection(options, checkout.paidTotalCents, checkout.payment?.clientScene);
}

/** The ways in which a technician can be paid. Each opened page asks again, and names itself for that. */
export const customerPaymentOptionsProvider = family(
  ({ workerNo }: { readonly pageSession: object; readonly workerNo: string }) =>
    asyncProvider(
      'customerPaymentOptions',
      (ref) => ref.watch(customerOrderRepositoryProvider).paymentOptions(workerNo),
      { retry: false },
    ),
);
