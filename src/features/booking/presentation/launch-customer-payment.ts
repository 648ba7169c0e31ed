import {
  alipayPaymentUrl,
  type CustomerOrderCheckoutModel,
  isAlipayNative,
} from '#api/customer-orders-models.ts';
import { alipaySitesProvider, isAlipayPaymentUrl } from '#core/payments/alipay-navigation-policy.ts';
import { customerOrderRepositoryProvider } from '#features/orders/providers.ts';
import { lazyPage, type Route } from '#runtime/navigation/index.ts';
import type { Providers } from '#runtime/providers/index.ts';
import type { QueryPayment } from '../application/checkout.ts';
import { customerPaymentLaunchCoordinatorProvider } from '../application/customer-payment-launch-coordinator.ts';
import {
  CustomerPaymentLaunchException,
  type CustomerPaymentLaunchResult,
  customerPaymentLaunchState,
  paymentOutcomes,
} from '../domain/payment.ts';

const alipayPaymentPage = lazyPage(() =>
  import('./alipay-payment-page.tsx').then((module) => module.AlipayPaymentPage),
);

/**
 * Leads the customer from `page` through the payment that an order's checkout has ready, and returns how it ended. It may have
 * taken long to be ready: where they have gone on meanwhile, neither WeChat nor Alipay opens, and the order waits in their list.
 */
export async function launchCustomerPayment(
  providers: Providers,
  page: Route,
  checkout: CustomerOrderCheckoutModel,
): Promise<CustomerPaymentLaunchResult> {
  const state = customerPaymentLaunchState(checkout);
  if (state === 'succeeded' || state === 'cancelled') return { state, checkout };
  if (!page.isCurrent())
    throw new CustomerPaymentLaunchException('CUSTOMER_HAS_GONE_ON', paymentOutcomes.unpaid);
  const coordinator = providers.read(customerPaymentLaunchCoordinatorProvider);
  const query: QueryPayment = (orderId) =>
    providers.read(customerOrderRepositoryProvider).queryPayment(orderId);
  if (!checkout.payment || !isAlipayNative(checkout.payment)) {
    return coordinator.launchAndConfirm(checkout, query);
  }
  const url = alipayPaymentUrl(checkout.payment);
  if (!url || !isAlipayPaymentUrl(url, providers.read(alipaySitesProvider))) {
    throw new CustomerPaymentLaunchException(
      'ALIPAY_PAYMENT_PARAMETERS_INVALID',
      '支付宝支付链接无效，请重新发起支付',
    );
  }
  await page.push(alipayPaymentPage({ url }), { name: 'alipayPayment' });
  return coordinator.confirmPayment(checkout, query);
}
