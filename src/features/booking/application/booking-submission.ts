import { ApiException } from '#api/client/errors.ts';
import { ServerClock } from '#api/client/server-clock.ts';
import {
  type CustomerOrderCheckoutModel,
  isAlipayNative,
  isWechatMiniProgram,
  type PaymentChoice,
} from '#api/customer-orders-models.ts';
import type { CustomerWorkerModel } from '#api/customer-workers-models.ts';
import { errorText, requestFailures } from '#core/errors/error-text.ts';
import { WechatOpenSdkException } from '#core/wechat/wechat-open-sdk.ts';
import { customerAddressesProvider } from '#features/address/providers.ts';
import { availableCustomerCouponsProvider, myCustomerCouponsProvider } from '#features/coupon/providers.ts';
import { customerOrderChanges, customerOrderTabsProvider } from '#features/orders/providers.ts';
import { bookingWorkersProvider } from '#features/workers/providers.ts';
import {
  DroppedRun,
  type NotifierProvider,
  type Providers,
  UnclearOutcome,
} from '#runtime/providers/index.ts';
import { yuanText } from '#shared/format/money.ts';
import {
  bookingMayHaveCreatedOrder,
  bookingPaymentSceneRejected,
  type CustomerBookingDraft,
  fareProblem,
  isRefusal,
  matchesOrder,
  orderKey,
  orderRequest,
  validationMessage,
} from '../domain/customer-booking-draft.ts';
import {
  CustomerPaymentLaunchException,
  type CustomerPaymentLaunchResult,
  customerPaymentLaunchState,
  paymentOutcomes,
} from '../domain/payment.ts';
import type { BookingController, BookingState } from './booking-controller.ts';
import { customerPaymentOptionsProvider } from './checkout.ts';
import { newClientRequestId, OrderMayExist, placeOrder } from './place-order.ts';

/** What sending a booking needs of the page. */
interface BookingScreen {
  isOpen(): boolean;
  /** Whether the customer is there, and hasn't gone on to another page above. */
  isCurrent(): boolean;
  say(message: string): void;
  /** Whether the failure was about a missing phone number, and the customer was led to where one is bound. */
  offerPhoneBinding(error: unknown): Promise<boolean>;
  choosePayment(
    payableCents: number,
    worker: CustomerWorkerModel,
    last?: PaymentChoice,
  ): Promise<PaymentChoice | undefined>;
  launchPayment(checkout: CustomerOrderCheckoutModel): Promise<CustomerPaymentLaunchResult>;
  askFriend(orderId: string, workerNo: string): Promise<unknown>;
  showSuccess(checkout: CustomerOrderCheckoutModel): void;
  /** Leaves the booking for the customer's orders. Whoever has gone on to another page stays there. */
  openOrders(): void;
}

const failureText = (error: unknown) =>
  errorText(error, '查询失败，请稍后重试', [
    ...requestFailures,
    CustomerPaymentLaunchException,
    WechatOpenSdkException,
  ]);

/**
 * Makes one order, and one payment, of what one page books, whatever the network does: once there may be an order, only
 * the very same booking is sent again.
 */
export class BookingSubmission {
  readonly #providers: Providers;
  readonly #booking: NotifierProvider<BookingController>;
  readonly #screen: BookingScreen;
  /** The same for every try of this page, also after an answer, when nothing notes the first try any more. */
  readonly #clientRequestId = newClientRequestId();
  /** The booking of which an order came, or may have come. */
  #sent?: Pick<BookingState, 'payableCents' | 'draft'>;
  #payment?: { readonly workerNo: string; readonly choice: PaymentChoice };
  /** For whom, how much and with which coupon the customer last chose how to pay. */
  #agreement?: string;

  constructor(providers: Providers, booking: NotifierProvider<BookingController>, screen: BookingScreen) {
    this.#providers = providers;
    this.#booking = booking;
    this.#screen = screen;
  }

  /** Sends what the customer has seen when they tapped. The page calls it once at a time. */
  async submit(shown: BookingState): Promise<void> {
    const { draft, payableCents, coupon, fare } = shown;
    const { worker } = draft;
    const sent = this.#sent;
    // First of all: the technician's time may be taken by the very order that was sent.
    if (sent && !matchesOrder(sent.draft, draft)) return this.#reviewSubmittedBooking();
    const problem =
      (sent ? !fare?.value && fareProblem(fare) : this.#findProblem()) || this.#findCouponProblem(coupon);
    if (problem) return this.#screen.say(problem);
    if (!worker || !fare?.value) return;
    if (sent && sent.payableCents !== payableCents) return this.#reviewSubmittedBooking();
    if (fare.value.fareQuoteExpiresAt <= ServerClock.instance.now()) return this.#refreshFareQuote();

    const agreement = JSON.stringify([worker.workerNo, payableCents, coupon?.id]);
    if (agreement !== this.#agreement) {
      const { workerNo } = worker;
      const last = this.#payment?.workerNo === workerNo ? this.#payment.choice : undefined;
      const choice = await this.#screen.choosePayment(payableCents, worker, last);
      if (!choice) return;
      this.#payment = { workerNo, choice };
      const change = this.#findCouponProblem(coupon);
      if (change) return this.#screen.say(change);
      this.#agreement = agreement;
    }

    let checkout: CustomerOrderCheckoutModel;
    try {
      checkout = await this.#placeOrder(draft, fare.value.fareQuoteId);
    } catch (error) {
      return this.#explainRefusal(error, shown);
    }
    this.#sent = shown;
    this.#invalidateOrders();
    await this.#handOver(checkout, worker, payableCents);
  }

  async #placeOrder(draft: CustomerBookingDraft, fareQuoteId: string): Promise<CustomerOrderCheckoutModel> {
    const request = orderRequest(draft, {
      clientRequestId: this.#clientRequestId,
      fareQuoteId,
      paymentClientScene: this.#payment?.choice,
    });
    const booking = { request, key: orderKey(draft) };
    const checkout = await placeOrder(this.#providers, booking);
    // An earlier page has sent it, perhaps before a restart, and it is over: this one is wanted now.
    const isOld = checkout.status === 'CANCELLED' && !this.#sent;
    return isOld ? placeOrder(this.#providers, booking) : checkout;
  }

  get #state() {
    return this.#providers.read(this.#booking);
  }

  #findProblem() {
    const state = this.#state;
    const problem = validationMessage(state.draft, state, ServerClock.instance.now());
    if (state.workers?.hasError) this.#askAgain();
    return problem;
  }

  /** Somebody else may have taken the time, or the customer may have removed the address on another phone. */
  #askAgain() {
    this.#providers.invalidate(bookingWorkersProvider);
    this.#providers.invalidate(customerAddressesProvider);
  }

  /** The customer pays what they saw: the coupon must still take off just that. */
  #findCouponProblem(shown: BookingState['coupon']) {
    const { draft, coupons, coupon } = this.#state;
    if (!draft.couponId && !shown) return undefined;
    if (draft.couponId && coupons.hasError) return '优惠券加载失败，请点击优惠券重试';
    if (draft.couponId && coupons.loading) return '正在确认优惠券，请稍后再试';
    const isSame =
      coupon !== undefined &&
      coupon.validUntil > ServerClock.instance.now() &&
      coupon.id === shown?.id &&
      coupon.estimatedDiscountCents === shown.estimatedDiscountCents;
    return isSame ? undefined : '优惠券已变更，请确认应付金额后再支付';
  }

  async #explainRefusal(failure: unknown, { draft, payableCents, coupon }: BookingState) {
    // The same booking is still on its way from a page that the customer has left.
    if (failure instanceof DroppedRun) throw failure;
    const error = refusalIn(failure);
    const { code = '', message = '' } = error instanceof ApiException ? error.error : {};
    const mayExist = bookingMayHaveCreatedOrder(error);
    if (mayExist) {
      this.#sent = { draft, payableCents };
      this.#invalidateOrders();
    }
    if (bookingPaymentSceneRejected(error)) {
      this.#agreement = undefined;
      this.#providers.invalidate(customerPaymentOptionsProvider);
    }
    if (!this.#screen.isOpen()) return;
    if (coupon && code.startsWith('COUPON_') && (error as ApiException).statusCode === 422) {
      this.#agreement = undefined;
      if (this.#state.draft.couponId === coupon.id) {
        this.#providers.notifier(this.#booking).choose({ couponId: undefined });
      }
      this.#providers.invalidate(availableCustomerCouponsProvider);
      this.#providers.invalidate(myCustomerCouponsProvider);
      return this.#screen.say(`${message}，请重新确认应付金额`);
    }
    if (code === 'ORDER_REQUEST_CONFLICT') return this.#reviewSubmittedBooking();
    if (code === 'FARE_QUOTE_EXPIRED') return this.#refreshFareQuote();
    // An order of one's own takes the time, too.
    if (isRefusal(error) && !mayExist) this.#askAgain();
    // Nothing opens above the page to which they have gone on, so they read why there is no order.
    const isAsked = this.#screen.isCurrent() && (await this.#screen.offerPhoneBinding(error));
    if (!isAsked) this.#screen.say(failureText(error));
  }

  /** There is an order: what is left is to pay it. */
  async #handOver(
    checkout: CustomerOrderCheckoutModel,
    { workerNo }: CustomerWorkerModel,
    agreedCents: number,
  ) {
    const { id, status, paidTotalCents, payment } = checkout;
    const state = customerPaymentLaunchState(checkout);
    if (state === 'cancelled' || state === 'succeeded') return this.#end({ state, checkout });
    if (status === 'PENDING_PAYMENT' && paidTotalCents !== agreedCents) {
      return this.#endWith(`订单应付金额为 ${yuanText(paidTotalCents, 'even')}，请在订单页确认后支付`);
    }
    // The order took long to be made: nothing leads away from the page to which they have gone on.
    if (!this.#screen.isCurrent()) return this.#endWith(paymentOutcomes.unpaid);
    if (this.#payment?.choice === 'WECHAT_FRIEND_PAY') {
      await this.#screen.askFriend(id, workerNo);
      return this.#screen.openOrders();
    }
    const canLaunch =
      payment &&
      (isAlipayNative(payment) || (payment.launchTarget && isWechatMiniProgram(payment.launchTarget)));
    if (canLaunch) await this.#pay(checkout);
    else this.#screen.say('支付渠道暂未返回可用参数，请在订单页稍后重试');
  }

  async #pay(checkout: CustomerOrderCheckoutModel) {
    try {
      const lane = this.#providers.notifier(customerOrderChanges({ orderId: checkout.id }));
      const paying = lane.run(() => this.#screen.launchPayment(checkout));
      this.#end(await paying.finally(() => this.#invalidateOrders()));
    } catch (error) {
      const isPaidElsewhere = error instanceof DroppedRun;
      this.#endWith(isPaidElsewhere ? '订单正在处理中，请在订单页查看' : failureText(error));
    }
  }

  async #refreshFareQuote() {
    const message = await this.#providers
      .notifier(this.#booking)
      .refreshFare()
      .then(() => '出行费报价已更新，请确认费用后再次点击支付', failureText);
    if (this.#screen.isOpen()) this.#screen.say(message);
  }

  #reviewSubmittedBooking() {
    this.#invalidateOrders();
    this.#endWith('预约信息已变更，请先在我的订单核对上次提交的预约');
  }

  #end({ state, checkout }: CustomerPaymentLaunchResult) {
    if (state === 'succeeded' && this.#screen.isCurrent()) this.#screen.showSuccess(checkout);
    else this.#endWith(paymentOutcomes[state]);
  }

  /** Whoever has left the booking reads nothing: the order is in their lists. */
  #endWith(message: string) {
    if (!this.#screen.isOpen()) return;
    this.#screen.say(message);
    this.#screen.openOrders();
  }

  #invalidateOrders() {
    this.#providers.read(customerOrderTabsProvider).invalidateLists({ summary: true });
  }
}

/** What the backend said, where it said something. */
function refusalIn(error: unknown): unknown {
  const { cause } = Object(error);
  return error instanceof UnclearOutcome && cause instanceof OrderMayExist ? cause.cause : error;
}
