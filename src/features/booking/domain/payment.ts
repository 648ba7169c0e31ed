import {
  type CustomerOrderCheckoutModel,
  type CustomerPaymentOptions,
  type PaymentClientScene,
  paymentSucceeded,
  waitingWorker,
} from '#api/customer-orders-models.ts';
import { CodedError } from '#core/errors/readable-error.ts';

/** What there is to pay, the ways to do it, and the way that is marked unless the customer takes another. */
export interface PaymentSelection {
  readonly amountCents: number;
  readonly options: CustomerPaymentOptions;
  readonly scene?: PaymentClientScene;
}

/** WeChat comes first, unless the customer paid with Alipay the last time. */
export function bookingPaymentSelection(
  options: CustomerPaymentOptions,
  amountCents: number,
  lastChoice?: string,
): PaymentSelection {
  const { wechat, alipay } = options;
  const prefersAlipay = alipay && (lastChoice === 'ALIPAY_NATIVE' || !wechat);
  const scene = prefersAlipay ? 'ALIPAY_NATIVE' : wechat ? 'APP_WECHAT_MINI_PROGRAM' : undefined;
  return { amountCents, options, scene };
}

/** `unpaid`: the payment has begun and waits for the customer; `processing`: nobody knows yet. */
export type CustomerPaymentLaunchState = 'succeeded' | 'failed' | 'processing' | 'cancelled' | 'unpaid';

/** What customers read of it where the order itself doesn't show. */
export const paymentOutcomes: Readonly<Record<CustomerPaymentLaunchState, string>> = {
  succeeded: '支付成功，订单已发送给技师',
  failed: '支付未成功，可前往订单页重新支付',
  processing: '支付结果确认中，请在订单页查看',
  cancelled: '订单已取消，请在订单详情查看支付及退款进度',
  unpaid: '尚未完成支付，可在订单页继续支付',
};

/** How a payment ended, with the order as it was then. */
export interface CustomerPaymentLaunchResult {
  readonly state: CustomerPaymentLaunchState;
  readonly checkout: CustomerOrderCheckoutModel;
}

export function customerPaymentLaunchState(checkout: CustomerOrderCheckoutModel): CustomerPaymentLaunchState {
  const { status, payment } = checkout;
  if (status === 'CANCELLED') return 'cancelled';
  if (paymentSucceeded(checkout) || waitingWorker(checkout)) return 'succeeded';
  if (payment?.status === 'FAILED' || payment?.status === 'CLOSED') return 'failed';
  if (status !== 'PENDING_PAYMENT') return 'processing';
  const providerWaits = ['WAIT_PAYING', 'NOTPAY'].includes(payment?.providerState?.toUpperCase() ?? '');
  return payment?.status === 'CREATED' || providerWaits ? 'unpaid' : 'processing';
}

/** A payment that can't begin. */
export class CustomerPaymentLaunchException extends CodedError<
  'ORDER_NOT_PAYABLE' | 'ALIPAY_PAYMENT_PARAMETERS_INVALID' | 'CUSTOMER_HAS_GONE_ON'
> {
  override readonly name = 'CustomerPaymentLaunchException';
}
