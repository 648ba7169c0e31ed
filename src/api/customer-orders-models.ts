import {
  anyValue,
  boolean,
  dropped,
  integer,
  isJsonObject,
  lenient,
  type ModelOf,
  optional,
  record,
  text,
  timestamp,
  trueOnlyWhenTrue,
  wholeNumber,
  withDefault,
} from './json/index.ts';

/** How the customer pays: in a WeChat mini program or on an Alipay page. */
export type PaymentClientScene = 'APP_WECHAT_MINI_PROGRAM' | 'ALIPAY_NATIVE';

/** How an order is to be paid: a friend pays on a page of their own. */
export type PaymentChoice = PaymentClientScene | 'WECHAT_FRIEND_PAY';

/** An order as a customer places it. */
export interface CreateCustomerOrderRequest {
  readonly paymentClientScene?: PaymentChoice;
  /** The same for every attempt to place this order, so that it is placed once. */
  readonly clientRequestId: string;
  readonly serviceItemId: string;
  readonly workerNo: string;
  readonly addressId: string;
  /** `2027-01-31` */
  readonly date: string;
  readonly startTime: string;
  readonly travelMode: string;
  readonly quantity: number;
  readonly couponId?: string;
  readonly customerRemark?: string;
  readonly fareQuoteId: string;
}

/** What the app must open for the payment. */
export const CustomerPaymentLaunchTargetModel = record({
  type: text,
  profile: dropped(text),
  /** Of the mini program. */
  userName: text,
  path: text,
  /** `TEST`, `PREVIEW`; any other means the released version. */
  environment: text,
});
export type CustomerPaymentLaunchTargetModel = ModelOf<typeof CustomerPaymentLaunchTargetModel>;

export const isWechatMiniProgram = ({ type }: CustomerPaymentLaunchTargetModel) =>
  type === 'WECHAT_MINI_PROGRAM';

/** One attempt to pay. */
export const CustomerPaymentModel = record({
  id: dropped(text),
  paymentNo: dropped(text),
  /** `CREATED`, `SUCCEEDED`, `FAILED`, `CLOSED`; others are still being processed. */
  status: text,
  amountCents: dropped(integer),
  paymentFeeCents: dropped(optional(integer)),
  checkoutMode: dropped(optional(text)),
  /** A `PaymentClientScene`, or one that only other clients know. */
  clientScene: optional(text),
  /** The payment provider's own word for it, in any case. */
  providerState: optional(text),
  launchTarget: lenient(CustomerPaymentLaunchTargetModel),
  paymentParameters: anyValue,
  paidAt: dropped(lenient(timestamp)),
});
export type CustomerPaymentModel = ModelOf<typeof CustomerPaymentModel>;

export const isAlipayNative = ({ clientScene }: CustomerPaymentModel) => clientScene === 'ALIPAY_NATIVE';

/** The page on which the customer pays with Alipay. */
export function alipayPaymentUrl(payment: CustomerPaymentModel) {
  const { paymentParameters } = payment;
  const url = isAlipayNative(payment) && isJsonObject(paymentParameters) && paymentParameters.qr_code;
  return typeof url === 'string' ? url : undefined;
}

/** An order on its way to being paid. */
export const CustomerOrderCheckoutModel = record({
  id: text,
  orderNo: text,
  /** As of any order. */
  status: text,
  serviceName: dropped(text),
  serviceQuantity: dropped(optional(wholeNumber)),
  workerName: dropped(text),
  appointmentStartAt: dropped(timestamp),
  paidTotalCents: integer,
  paymentExpiresAt: dropped(lenient(timestamp)),
  payment: lenient(CustomerPaymentModel),
});
export type CustomerOrderCheckoutModel = ModelOf<typeof CustomerOrderCheckoutModel>;

export const paymentSucceeded = ({ payment }: CustomerOrderCheckoutModel) => payment?.status === 'SUCCEEDED';

/** The order is paid. */
export const waitingWorker = ({ status }: CustomerOrderCheckoutModel) =>
  status === 'PENDING_WORKER_ACCEPTANCE';

/** In which ways a technician can be paid. */
export const CustomerPaymentOptions = record({
  wechat: trueOnlyWhenTrue,
  alipay: trueOnlyWhenTrue,
  friendPay: trueOnlyWhenTrue,
});
export type CustomerPaymentOptions = ModelOf<typeof CustomerPaymentOptions>;

/** Asks a friend to pay for an order. */
export const CustomerFriendPayInvite = record({
  shareUrl: optional(text),
  /** Count the time that is left from here, not from the device's clock. */
  serverTime: timestamp,
  expiresAt: timestamp,
  amountCents: integer,
  hideService: dropped(boolean),
  /** `PENDING`, `CONFIRMING`, `PAID`, `CANCELLED`; any other has expired. */
  status: text,
  requesterName: optional(text),
  requesterAvatarUrl: optional(text),
});
export type CustomerFriendPayInvite = ModelOf<typeof CustomerFriendPayInvite>;

/** How many orders wait for something. */
export const CustomerOrderSummaryModel = record({
  pendingPayment: integer,
  pendingAcceptance: integer,
  active: integer,
  afterSales: withDefault(integer, 0),
});
export type CustomerOrderSummaryModel = ModelOf<typeof CustomerOrderSummaryModel>;
