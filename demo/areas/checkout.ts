/*
 * Takes a customer from a wish to a paid order, through JSON routes on `api` and plain pages on
 * `site`. A request goes to placeOnce, which recognises a repeat, then to placeNew, which checks
 * it and hands it to the orders area. After that initiate adds a payment to the order, and settle
 * moves that payment on and passes the outcome to pay or refund. Payments live on the order
 * itself, while this area keeps two maps in memory, for placed requests and for remarks. The pages
 * and the returned actions use the same initiate and settle as the routes.
 */
import { randomUUID } from 'node:crypto';
import type { Context } from 'hono';
import type {
  CreateCustomerOrderRequest,
  CustomerFriendPayInvite,
  CustomerOrderCheckoutModel,
  CustomerPaymentOptions,
} from '#api/customer-orders-models.ts';
import type { WireOf } from '#api/json/index.ts';
import type { Area } from '../area.ts';
import { Refusal, succeed } from '../envelope.ts';
import { technicianOf } from '../find-technician.ts';
import { after, minutesToPay } from '../orders/describe-order.ts';
import {
  type Order,
  type Payment,
  type PaymentStep,
  paymentSteps,
  refundableOf,
  totalOf,
} from '../orders/order.ts';
import { paymentPage } from '../orders/payment-page.ts';
import { canStep, takeStep } from '../state-machine.ts';
import type { Technician } from '../world/technicians.ts';
import { accountBlocks } from './account-blocks.ts';
import { addresses } from './addresses.ts';
import { bookings, isLocated, serviceOf, timeOfSlot } from './bookings.ts';
import { coupons } from './coupons.ts';
import { orders } from './orders.ts';
import { type DemoAccount, sessions } from './sessions.ts';
import { timetable } from './timetable.ts';
import { workerServiceAreas } from './worker-service-areas.ts';

const minute = 60_000;

/** Placing an order and paying for it. */
export const checkout = {
  name: 'checkout',
  open({ api, site, use }) {
    const { accountOf } = use(sessions);
    const { now } = use(timetable);
    const { find: findAddress } = use(addresses);
    const { isFree, quotedFareCents } = use(bookings);
    const { resting } = use(workerServiceAreas);
    const { redeemable } = use(coupons);
    const { expectNoBlock } = use(accountBlocks);
    const { all, place, pay, refund, orderOf, named } = use(orders);
    /** Earlier remarks for technicians, to be chosen again. */
    const remarks = new Map<string, readonly string[]>();
    /** By the customer's own id of the request, once an order came of it. */
    const placed = new Map<string, { readonly wish: string; readonly order: Order }>();

    const placeOnce = (customer: DemoAccount, request: CreateCustomerOrderRequest): Order => {
      // The customer's id is part of the key, so two customers whose apps choose the same request
      // id don't get each other's order.
      const key = `${customer.id} ${request.clientRequestId}`;
      // Another way to pay and a renewed quote don't make it another order.
      const { paymentClientScene, fareQuoteId, ...rest } = request;
      // The sorted list of keys makes JSON.stringify write the properties in a fixed order, so the
      // same wish gives the same text however the app arranged it.
      const wish = JSON.stringify(rest, Object.keys(rest).sort());
      const earlier = placed.get(key);
      // The same id with quantity 1 and then quantity 2 is a conflict, while the same id with only
      // a new fareQuoteId leads back to the first order.
      if (earlier && earlier.wish !== wish) {
        throw new Refusal(409, 'ORDER_REQUEST_CONFLICT', '预约信息已变更，请核对上次提交的预约');
      }
      // When placeNew refuses, it throws before anything is stored, so the customer can correct
      // the wish and send it again under the same id.
      const order = earlier?.order ?? placeNew(customer, request);
      placed.set(key, { wish, order });
      return order;
    };

    const placeNew = (customer: DemoAccount, request: CreateCustomerOrderRequest): Order => {
      const { workerNo, serviceItemId, quantity, couponId, travelMode } = request;
      if (!customer.phone) throw new Refusal(403, 'VERIFIED_PHONE_REQUIRED', '请先绑定手机号');
      const technician = technicianOf(workerNo);
      expectNoBlock(customer.id, technician.accountId);
      const service = serviceOf(serviceItemId);
      const address = findAddress(customer.id, request.addressId);
      const startAt = timeOfSlot(request);
      if (!isLocated(address)) throw new Refusal(422, 'ADDRESS_NOT_LOCATED', '请先完善服务地址的定位');
      // Asked here as well as in initiate, so that no order comes into being for a way to pay that
      // the technician can't take.
      checkScene(technician, request.paymentClientScene);
      // The technician must be free for the whole visit: a service of 60 minutes with quantity 2
      // needs 120 minutes from startAt.
      if (resting.has(technician) || !isFree(technician, startAt, service.durationMinutes * quantity)) {
        throw new Refusal(409, 'WORKER_TIME_UNAVAILABLE', '该技师的这个时间刚刚被约走，请重新选择时间');
      }
      // A slot that begins at this very moment counts as passed too.
      if (startAt <= now()) throw new Refusal(422, 'BOOKING_TIME_PASSED', '预约时间已过，请重新选择时间');
      const fareCents = quotedFareCents(customer.id, request.fareQuoteId, request);
      const listCents = service.priceCents * quantity;
      // The coupon is judged by the list price of the service, without the fare. For 29800 cents
      // with quantity 2 and a discount of 3000, listCents is 59600 and serviceCents becomes 56600,
      // while the fare stays as quoted.
      const discountCents = couponId ? redeemable(customer.id, couponId, listCents, technician) : 0;
      return place({
        customer,
        technician,
        service,
        quantity,
        address,
        travelMode,
        remark: request.customerRemark,
        startAt,
        couponId,
        price: { serviceCents: listCents - discountCents, fareCents },
      });
    };

    // Refuses Alipay where optionsOf rules it out. Other scenes pass, and so does undefined, which
    // means that the customer hasn't chosen a way to pay yet.
    const checkScene = (technician: Technician, scene: string | undefined) => {
      if (scene === 'ALIPAY_NATIVE' && !optionsOf(technician).alipay) {
        throw new Refusal(422, 'WORKER_ALIPAY_NOT_READY', '该技师暂不支持支付宝收款，请选择其他支付方式');
      }
    };

    /** Ends earlier attempts, so that nobody pays twice. */
    const initiate = (order: Order, scene: string): Payment => {
      // Just an order that still waits for its payment may get a new attempt. The cancelType
      // decides whether the customer reads that time ran out or that the order is paid or closed.
      if (order.status !== 'PENDING_PAYMENT') {
        const isLate = order.cancelType === 'SYSTEM_CANCELLED';
        throw isLate
          ? new Refusal(409, 'ORDER_PAYMENT_EXPIRED', '支付时间已过，订单已关闭')
          : new Refusal(409, 'ORDER_PAYMENT_NOT_PENDING', '订单已支付或已关闭，请刷新订单');
      }
      checkScene(order.technician, scene);
      // An attempt in PROCESSING may still succeed, so it can't be closed in favour of another.
      // The customer has to wait for its outcome.
      if (order.payments.some(({ status }) => status === 'PROCESSING')) {
        throw new Refusal(409, 'PAYMENT_INITIATION_IN_PROGRESS', '上一笔支付正在确认中，请稍后再试');
      }
      const open = order.payments.find(({ status }) => status === 'CREATED');
      // Asking again for the same scene gives back the open payment, so its id, its page and its
      // QR code stay valid and the list doesn't grow.
      if (open?.scene === scene) return open;
      if (open) takeStep(paymentSteps, open, 'close');
      // The payment number is `ZF`, the order number without its first two characters, and the
      // number of the attempt: the second attempt for an order XX123 is ZF1232. Closed attempts
      // stay in the list, so the count keeps rising and numbers aren't used twice.
      const payment: Payment = {
        id: randomUUID(),
        paymentNo: `ZF${order.orderNo.slice(2)}${order.payments.length + 1}`,
        scene,
        status: 'CREATED',
      };
      order.payments.push(payment);
      return payment;
    };

    /** What the payment provider reports. Money for an order that is closed by now goes back. */
    const settle = (order: Order, payment: Payment, step: PaymentStep) => {
      takeStep(paymentSteps, payment, step);
      // The other steps change the payment alone. The order hears of it only when the money has
      // come.
      if (step !== 'succeed') return;
      payment.paidAt = now();
      if (order.status === 'PENDING_PAYMENT') pay(order);
      else refund(order, refundableOf(order));
    };

    // The common answer of the order and payment routes. The time to pay runs from the creation of
    // the order, so a new attempt doesn't extend it. paidTotalCents is the total of the price,
    // also while nothing has been paid. The origin comes from the request, so a QR code leads to
    // the address that the app itself used.
    const describe = (c: Context, order: Order): WireOf<typeof CustomerOrderCheckoutModel> => ({
      id: order.id,
      orderNo: order.orderNo,
      status: order.status,
      serviceName: order.service.name,
      serviceQuantity: order.quantity,
      workerName: order.technician.name,
      appointmentStartAt: order.startAt.toISOString(),
      paidTotalCents: totalOf(order.price),
      paymentExpiresAt: after(order.createdAt, minutesToPay * minute),
      payment: describePayment(order, new URL(c.req.url).origin),
    });

    api.post('/customer/orders', async (c) => {
      const request = (await c.req.json()) as CreateCustomerOrderRequest;
      const order = placeOnce(accountOf(c), request);
      // A repeated request may find its order paid or closed by now. initiate would refuse that,
      // so it is left out and the customer simply gets the order as it stands.
      if (request.paymentClientScene && order.status === 'PENDING_PAYMENT') {
        initiate(order, request.paymentClientScene);
      }
      return succeed(c, describe(c, order));
    });
    api.post('/customer/orders/:orderId/payment/app', async (c) => {
      const order = orderOf(c, 'customer');
      initiate(order, (await c.req.json()).clientScene);
      return succeed(c, describe(c, order));
    });
    // Nobody has to be asked here, since settle has already written the outcome to the order. The
    // answer is the same as that of the plain GET below.
    api.post('/customer/orders/:orderId/payment/query', (c) =>
      succeed(c, describe(c, orderOf(c, 'customer'))),
    );
    api.get('/customer/orders/:orderId/payment', (c) => succeed(c, describe(c, orderOf(c, 'customer'))));
    api.get('/customer/orders/payment-options/:workerNo', (c) =>
      succeed(c, optionsOf(technicianOf(c.req.param('workerNo')))),
    );
    // Describes the invitation without beginning a payment. That happens when the friend opens the
    // link and `/friend-pay/:orderId` calls initiate.
    api.post('/customer/orders/:orderId/friend-pay', (c) => {
      const order = orderOf(c, 'customer');
      return succeed(c, {
        // Only such links can be shared. The demo serves the page without TLS, at the same address.
        shareUrl: `https://${new URL(c.req.url).host}/friend-pay#${order.id}`,
        serverTime: now().toISOString(),
        expiresAt: after(order.createdAt, minutesToPay * minute) ?? '',
        amountCents: totalOf(order.price),
        hideService: true,
        status: inviteStatus(order),
        requesterName: order.customer.name,
        requesterAvatarUrl: order.customer.avatarUrl,
      } satisfies WireOf<typeof CustomerFriendPayInvite>);
    });

    const remarksOf = (c: Context) => {
      const { id } = accountOf(c);
      // Two samples to start with. A customer who removes both keeps an empty list, which `??`
      // leaves alone, so the samples don't return.
      const known = remarks.get(id) ?? ['请带一次性床单', '家里有猫，请放心进门'];
      remarks.set(id, known);
      return known;
    };
    const changeRemarks = (path: string, change: (known: readonly string[], remark: string) => string[]) =>
      api.post(path, async (c) => {
        remarks.set(accountOf(c).id, change(remarksOf(c), (await c.req.json()).remark));
        return succeed(c, { items: remarksOf(c) });
      });
    const without = (known: readonly string[], remark: string) => known.filter((one) => one !== remark);
    api.get('/customer/order-remarks', (c) => succeed(c, { items: remarksOf(c) }));
    // The newest remark comes first. One that is known already moves to the front instead of
    // standing there twice, and an eleventh pushes out the oldest.
    changeRemarks('/customer/order-remarks', (known, remark) =>
      [remark, ...without(known, remark)].slice(0, 10),
    );
    changeRemarks('/customer/order-remarks/remove', without);

    // Looks through the payments of all orders, because the address of a payment page holds
    // nothing but the payment's id.
    const paymentNamed = (id: string) => {
      for (const order of all) {
        const payment = order.payments.find((candidate) => candidate.id === id);
        if (payment) return { order, payment };
      }
      throw new Refusal(404, 'PAYMENT_NOT_FOUND', '支付单不存在');
    };
    site.get('/pay/:paymentId', (c) => {
      const { order, payment } = paymentNamed(c.req.param('paymentId'));
      return c.html(paymentPage(order, payment));
    });
    site.post('/pay/:paymentId/:step', (c) => {
      const { order, payment } = paymentNamed(c.req.param('paymentId'));
      const step = c.req.param('step');
      // The step is free text from the address. Object.hasOwn rejects names that every object
      // inherits, such as `toString`, and canStep rejects a step that doesn't fit the present
      // status, as when a button is pressed twice. Either way nothing changes and the page shows
      // how things stand.
      if (Object.hasOwn(paymentSteps, step) && canStep(paymentSteps, payment, step as PaymentStep)) {
        settle(order, payment, step as PaymentStep);
      }
      // Status 303 makes the browser fetch the page with GET, so reloading it doesn't send the
      // step again.
      return c.redirect(`/pay/${payment.id}`, 303);
    });
    // The order stands behind the "#", which only the page itself gets to see.
    site.get('/friend-pay', (c) =>
      c.html('<script>location.replace("/friend-pay/" + location.hash.slice(1))</script>'),
    );
    site.get('/friend-pay/:orderId', (c) => {
      const order = all.find(({ id }) => id === c.req.param('orderId'));
      if (!order) throw new Refusal(404, 'ORDER_NOT_FOUND', '代付链接已失效');
      // Opening the link twice leads to the same payment as long as it is open. An open attempt of
      // the customer with another scene is closed by this.
      return c.redirect(`/pay/${initiate(order, 'WECHAT_FRIEND_PAY').id}`);
    });

    return {
      initiate,
      settle,
      actions: {
        /** What becomes of the latest attempt to pay. */
        settle: (orderId: string, step: PaymentStep = 'succeed') => {
          const order = named(orderId);
          const payment = order.payments.at(-1);
          // A plain Error and not a Refusal, since a script has called the steps in the wrong
          // order: initiate or friendPays has to come first.
          if (!payment) throw new Error(`Nobody has begun to pay for ${order.orderNo}`);
          settle(order, payment, step);
        },
        /** A friend opens the shared link. */
        friendPays: (orderId: string, step: PaymentStep = 'succeed') =>
          settle(named(orderId), initiate(named(orderId), 'WECHAT_FRIEND_PAY'), step),
      },
    };
  },
} satisfies Area;

/**
 * A technician with the mark `wechat` takes no Alipay. WeChat and paying by a friend are on for
 * everybody.
 */
const optionsOf = ({ marks }: Technician) =>
  ({ wechat: true, alipay: !marks.has('wechat'), friendPay: true }) satisfies WireOf<
    typeof CustomerPaymentOptions
  >;

/**
 * The order of the cases matters. A cancelled order counts as expired or cancelled only if no
 * payment has SUCCEEDED; with one, it falls through to PAID, like every status after payment.
 */
function inviteStatus({ status, cancelType, payments }: Order) {
  if (status === 'PENDING_PAYMENT') {
    return payments.some((payment) => payment.status === 'PROCESSING') ? 'CONFIRMING' : 'PENDING';
  }
  if (status === 'CANCELLED' && !payments.some((payment) => payment.status === 'SUCCEEDED')) {
    return cancelType === 'SYSTEM_CANCELLED' ? 'EXPIRED' : 'CANCELLED';
  }
  return 'PAID';
}

/** The latest attempt counts, unless an earlier one came through. */
function describePayment(
  { payments, price }: Order,
  origin: string,
): WireOf<typeof CustomerOrderCheckoutModel>['payment'] {
  const payment = payments.find(({ status }) => status === 'SUCCEEDED') ?? payments.at(-1);
  // Before the first attempt there is nothing to describe, and JSON leaves the undefined field
  // out.
  if (!payment) return undefined;
  const { id, paymentNo, status, scene } = payment;
  // Fields that don't apply are undefined. providerState exists for three statuses only,
  // launchTarget for the mini program and paymentParameters for Alipay. The amount comes from the
  // order's price, as a payment holds none of its own.
  return {
    id,
    paymentNo,
    status,
    amountCents: totalOf(price),
    checkoutMode: undefined,
    clientScene: scene,
    providerState: { CREATED: 'NOTPAY', PROCESSING: 'USERPAYING', SUCCEEDED: 'SUCCESS' }[status as string],
    launchTarget:
      scene === 'APP_WECHAT_MINI_PROGRAM'
        ? {
            type: 'WECHAT_MINI_PROGRAM',
            profile: 'DEMO',
            userName: 'gh_lanqihui_demo',
            path: `pay/${id}`,
            environment: 'RELEASE',
          }
        : undefined,
    paymentParameters: scene === 'ALIPAY_NATIVE' ? { qr_code: `${origin}/pay/${id}` } : undefined,
    paidAt: payment.paidAt?.toISOString(),
  };
}
