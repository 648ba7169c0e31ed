/*
 * Holds the orders in one array in memory and serves lists, details, cancelling and refunds over
 * HTTP routes, while handing other code the functions that move an order along. An order starts in
 * `place`, goes through `pay`, and then moves by `take`. Timers started along the way cancel it if
 * nobody pays or accepts, and complete its refunds. A refund's outcome flows on through
 * `moveRefund` to the after-sale and incident tied to it. Revisions come from one counter shared
 * by all orders, raised on each notification.
 */
import { randomUUID } from 'node:crypto';
import type { Context } from 'hono';
import type { CustomerOrderRefundResultModel } from '#api/customer-after-sales-models.ts';
import type { CustomerOrderSummaryModel } from '#api/customer-orders-models.ts';
import type { FulfillmentOrderPageModel } from '#api/fulfillment-order-models.ts';
import type { WireOf } from '#api/json/index.ts';
import type { OrderRealtimeChangeModel } from '#api/realtime/order-realtime-change-model.ts';
import type { Area } from '../area.ts';
import { Refusal, succeed } from '../envelope.ts';
import {
  describeOrder,
  describeRefund,
  minutesToAccept,
  minutesToPay,
  type Viewer,
} from '../orders/describe-order.ts';
import {
  type AfterSale,
  type AfterSaleStep,
  afterSaleSteps,
  type Incident,
  type IncidentStep,
  incidentSteps,
  type Money,
  type Order,
  type OrderStep,
  orderSteps,
  type Refund,
  type RefundStep,
  refundableOf,
  refundSteps,
  runningAfterSale,
} from '../orders/order.ts';
import { pageOf } from '../page-of.ts';
import { canStep, takeStep } from '../state-machine.ts';
import { realtime } from './realtime.ts';
import { sessions } from './sessions.ts';
import { timetable } from './timetable.ts';

type Change = WireOf<typeof OrderRealtimeChangeModel>;
/**
 * What the caller has to supply; `place` fills in the rest, such as numbers, status, revision and
 * the empty histories.
 */
type NewOrder = Pick<
  Order,
  | 'customer'
  | 'technician'
  | 'service'
  | 'quantity'
  | 'address'
  | 'travelMode'
  | 'remark'
  | 'startAt'
  | 'price'
  | 'couponId'
>;

const minute = 60_000;
/**
 * In seconds, unlike `minute`, which is in milliseconds, so it is multiplied by 1000 where the
 * timer is set.
 */
const secondsToRefund = 20;

/**
 * All orders, the same for both sides. Whatever happens to one goes through here: it takes a step of the tables in
 * `orders/order.ts`, raises the revision, and notifies both sides.
 */
export const orders = {
  name: 'orders',
  open({ api, use }) {
    const { accountOf } = use(sessions);
    const channel = use(realtime).orders;
    const time = use(timetable);
    const all: Order[] = [];
    // Soon beyond what a number holds exactly, as a revision may be.
    let revision = BigInt(Number.MAX_SAFE_INTEGER) - 50n;
    // The counter is raised before it is read, so no two calls give the same revision, even for
    // different orders. It travels as text because a number could not tell neighbouring values
    // apart past the safe limit.
    const nextRevision = () => String(++revision);

    // The status is copied into the event here, so callers change the order first and notify
    // afterwards. The customer's copy never carries the worker alert.
    const notify = (order: Order, changeType: string, workerAlert?: Change['workerAlert']) => {
      order.revision = nextRevision();
      const change: Change = {
        changeType,
        eventId: randomUUID(),
        occurredAt: time.now().toISOString(),
        orderId: order.id,
        status: order.status,
        workerAlert: undefined,
      };
      channel.to(order.customer.id).emit('order.changed', change);
      // A change of location stops here: the technician gets no event for it, though the revision
      // has already gone up.
      if (changeType === 'LOCATION') return;
      channel.to(order.technician.accountId).emit('order.changed', { ...change, workerAlert });
    };

    // For steps without side effects beyond time and notification. Paying and cancelling have
    // their own functions, which add timers, alerts and refunds around this one.
    const take = (order: Order, step: OrderStep, workerAlert?: Change['workerAlert']) => {
      takeStep(orderSteps, order, step);
      order.at[step] = time.now();
      notify(order, 'STATUS', workerAlert);
    };

    /** An alert counts for a moment only: then the push takes over, and nobody is to be alerted twice. */
    const alertUntil = () => time.now().getTime() + 1500;

    // Nobody is notified of a new order; it takes its first revision directly. The object returned
    // is the one kept in `all`, so later changes show through it.
    const place = (wish: NewOrder): Order => {
      const createdAt = time.now();
      // Dropping all but the digits of the ISO time and keeping 14 leaves year to second, in UTC.
      // The order number adds the position in `all`, padded to four digits: the eighth order ends
      // in 0008.
      const stamp = createdAt.toISOString().replace(/\D/g, '').slice(0, 14);
      // The remainder keeps the service code between 1000 and 9999. With no orders yet it is 1000
      // + 3608 = 4608; the next gives 1000 + 6349 = 7349; the third wraps, as 9090 leaves 90, and
      // gives 1090.
      const order: Order = {
        ...wish,
        id: randomUUID(),
        orderNo: `LX${stamp}${String(all.length + 1).padStart(4, '0')}`,
        createdAt,
        serviceCode: String(1000 + ((all.length * 2741 + 3608) % 9000)),
        requireServiceCode: true,
        status: 'PENDING_PAYMENT',
        revision: nextRevision(),
        at: {},
        payments: [],
        refunds: [],
        afterSales: [],
      };
      // Has to come after the object is built, since the order number and the service code both
      // count the orders before this one.
      all.push(order);
      // Paying does not stop this timer, so the status is looked at again when it fires; a paid
      // order is left alone.
      time.in(minutesToPay * minute, () => {
        if (order.status === 'PENDING_PAYMENT') cancel(order, 'SYSTEM_CANCELLED');
      });
      return order;
    };

    const pay = (order: Order) => {
      take(order, 'pay', {
        type: 'ORDER_NEW',
        until: alertUntil(),
        title: '你有新的订单',
        body: `${order.service.name} · ${order.address.districtName}${order.address.mapAddress}`,
      });
      // The same pattern as in `place`: the timer runs out in any case and acts only if the
      // technician has not answered and nobody has cancelled. As the order is paid by then, this
      // cancellation starts a refund.
      time.in(minutesToAccept * minute, () => {
        if (order.status === 'PENDING_WORKER_ACCEPTANCE') cancel(order, 'SYSTEM_CANCELLED');
      });
    };

    /** Before the technician sets off. Whoever has paid gets everything back. */
    const cancel = (order: Order, cancelType: string) => {
      // Must be read before `take`, which moves the order out of the status this test depends on.
      const isPaid = order.status !== 'PENDING_PAYMENT';
      order.cancelType = cancelType;
      // The technician is alerted only when a customer withdraws a paid order. An unpaid order, a
      // rejection or a timeout passes no alert, though the plain change event still goes out.
      take(
        order,
        'cancel',
        isPaid && cancelType === 'CUSTOMER_CANCELLED'
          ? {
              type: 'ORDER_CANCELLED_BY_CUSTOMER',
              until: alertUntil(),
              title: '客户取消了订单',
              body: `${order.service.name} · ${order.orderNo}`,
            }
          : undefined,
      );
      // A paid order is notified twice, once for the status and once for the refund. The result is
      // undefined for an unpaid order, which the refund route relies on.
      return isPaid ? refund(order, refundableOf(order)) : undefined;
    };

    /** The money arrives by itself after a few seconds, unless a test lets the refund fail. */
    const refund = (order: Order, amount: Money): Refund => {
      const requestedAt = time.now();
      // The number swaps the order's two leading letters for TK and appends a running count, so
      // the first refund of an order ending in 0008 ends in 00081.
      const started: Refund = {
        id: randomUUID(),
        refundNo: `TK${order.orderNo.slice(2)}${order.refunds.length + 1}`,
        amount,
        requestedAt,
        status: 'PROCESSING',
      };
      order.refunds.push(started);
      notify(order, 'REFUND');
      // The refund may have been settled by `failRefund` or `finishRefund` in the meantime; the
      // check keeps the timer from moving it a second time.
      time.in(secondsToRefund * 1000, () => {
        if (canStep(refundSteps, started, 'succeed')) moveRefund(order, started, 'succeed');
      });
      return started;
    };

    /** The after-sale and the incident that led to a refund follow it. */
    const moveRefund = (order: Order, moved: Refund, step: RefundStep) => {
      takeStep(refundSteps, moved, step);
      if (step === 'succeed') moved.completedAt = time.now();
      // Found by identity, not by id. A refund that came from a plain cancellation has no
      // after-sale, and then only the refund itself moves.
      const afterSale = order.afterSales.find((candidate) => candidate.refund === moved);
      // Translates the refund's step into the one that the after-sale and the incident share. Each
      // of them notifies too, so one refund step can raise the revision three times.
      const follow = { succeed: 'refundArrives', fail: 'refundFails' } as const;
      if (afterSale) moveAfterSale(afterSale, follow[step]);
      if (afterSale?.incident) moveIncident(order, afterSale.incident, follow[step]);
      notify(order, 'REFUND');
    };

    const moveAfterSale = (afterSale: AfterSale, step: AfterSaleStep) => {
      takeStep(afterSaleSteps, afterSale, step);
      afterSale.updatedAt = time.now();
      // The deadline belonged to the state just left; any step ends it.
      afterSale.answerUntil = undefined;
      notify(afterSale.order, 'AFTER_SALE');
    };

    const moveIncident = (order: Order, incident: Incident, step: IncidentStep) => {
      takeStep(incidentSteps, incident, step);
      // A failed refund leaves the incident without a time of resolution.
      if (step === 'refundArrives') incident.resolvedAt = time.now();
      notify(order, 'AFTER_SALE');
    };

    // Filtering makes a new array, so sorting does not disturb `all`. Customers are matched by
    // their id, technicians by their account id.
    const ordersOf = (accountId: string, viewer: Viewer) =>
      all
        .filter(
          ({ customer, technician }) =>
            accountId === (viewer === 'customer' ? customer.id : technician.accountId),
        )
        .sort((one, other) => other.createdAt.getTime() - one.createdAt.getTime());

    /** The order that a request names, if the person has to do with it. */
    const orderOf = (c: Context, viewer: Viewer): Order => {
      // Searches the person's own orders only, so somebody else's order gives the same 404 as one
      // that does not exist.
      const order = ordersOf(accountOf(c).id, viewer).find(({ id }) => id === c.req.param('orderId'));
      if (!order) throw new Refusal(404, 'ORDER_NOT_FOUND', '订单不存在');
      return order;
    };
    const describe = (order: Order, viewer: Viewer) => describeOrder(order, viewer, time.now());

    // Has to be registered before `/customer/orders/:orderId` below, which would otherwise take
    // "summary" for an order id.
    api.get('/customer/orders/summary', (c) => {
      const mine = ordersOf(accountOf(c).id, 'customer');
      // Orders with an after-sale are listed, and counted, by themselves.
      const count = (...statuses: readonly string[]) =>
        mine.filter(({ status, afterSales }) => afterSales.length === 0 && statuses.includes(status)).length;
      return succeed(c, {
        pendingPayment: count('PENDING_PAYMENT'),
        pendingAcceptance: count('PENDING_WORKER_ACCEPTANCE'),
        active: count('ACCEPTED', 'EN_ROUTE', 'ARRIVED', 'IN_SERVICE'),
        afterSales: mine.filter(runningAfterSale).length,
      } satisfies WireOf<typeof CustomerOrderSummaryModel>);
    });

    for (const viewer of ['customer', 'worker'] as const) {
      api.get(`/${viewer}/orders`, (c) => {
        const { hasAfterSale, excludeCancelled, status } = c.req.query();
        // Each filter applies only if its parameter is present. `hasAfterSale` is compared as
        // text, so "true" keeps orders with an after-sale and "false" those without.
        const wanted = ordersOf(accountOf(c).id, viewer).filter(
          (order) =>
            (!hasAfterSale || String(order.afterSales.length > 0) === hasAfterSale) &&
            (!excludeCancelled || order.status !== 'CANCELLED') &&
            (!status || order.status === status),
        );
        return succeed(
          c,
          pageOf(c, wanted, (order) => describe(order, viewer)) satisfies WireOf<
            typeof FulfillmentOrderPageModel
          >,
        );
      });
      api.get(`/${viewer}/orders/:orderId`, (c) => succeed(c, describe(orderOf(c, viewer), viewer)));
    }

    api.post('/customer/orders/:orderId/cancel', (c) => {
      const order = orderOf(c, 'customer');
      // A paid order is turned away here, because cancelling it starts a refund, which the route
      // below reports along with the order.
      if (order.status !== 'PENDING_PAYMENT') {
        throw new Refusal(409, 'ORDER_PAYMENT_NOT_PENDING', '订单已支付，请刷新后再操作');
      }
      cancel(order, 'CUSTOMER_CANCELLED');
      return succeed(c, describe(order, 'customer'));
    });

    api.post('/customer/orders/:orderId/refund', (c) => {
      const order = orderOf(c, 'customer');
      // `cancel` both ends the order and starts the refund. An unpaid order is not touched and
      // ends in the 409.
      const started = order.status === 'PENDING_PAYMENT' ? undefined : cancel(order, 'CUSTOMER_CANCELLED');
      if (!started) throw new Refusal(409, 'STATE_CHANGED', '订单尚未支付，无需退款');
      return succeed(c, {
        order: describe(order, 'customer'),
        refund: describeRefund(started),
      } satisfies WireOf<typeof CustomerOrderRefundResultModel>);
    });

    // For the actions, which name an order without a request or an account. A wrong id is a
    // mistake of the caller, hence a plain error and not a `Refusal`.
    const named = (orderId: string) => {
      const order = all.find(({ id }) => id === orderId);
      if (!order) throw new Error(`There is no order ${orderId}`);
      return order;
    };
    const lastRefund = (order: Order) => {
      const last = order.refunds.at(-1);
      if (!last) throw new Error(`Nothing was refunded for ${order.orderNo}`);
      return last;
    };

    return {
      all,
      place,
      pay,
      take,
      notify,
      cancel,
      refund,
      moveAfterSale,
      moveIncident,
      orderOf,
      named,
      describe,
      actions: {
        /** The orders of an account, the newest first. */
        ordersOf: (accountId: string, viewer: Viewer = 'customer') =>
          ordersOf(accountId, viewer).map((order) => describe(order, viewer)),
        /** Whoever's turn it is does the next thing: `take(orderId, 'accept', 'depart')`. */
        take: (orderId: string, ...steps: Exclude<OrderStep, 'pay' | 'cancel' | 'breakOff'>[]) => {
          // The steps run in the order given, and each one notifies. Those excluded by the type
          // need more than `take` does, as `pay` and `cancel` show.
          for (const step of steps) take(named(orderId), step);
        },
        /** Instead of the technician's yes. */
        refuse: (orderId: string) => cancel(named(orderId), 'WORKER_REJECTED')?.id,
        // Concerns the newest refund, and has to come before the timer of `refund` completes it.
        failRefund: (orderId: string) => moveRefund(named(orderId), lastRefund(named(orderId)), 'fail'),
        finishRefund: (orderId: string) => moveRefund(named(orderId), lastRefund(named(orderId)), 'succeed'),
        /** The technician may start without the customer's code. */
        waiveServiceCode: (orderId: string) => {
          named(orderId).requireServiceCode = false;
          // No step is taken here, so the revision and the events need this call of their own.
          notify(named(orderId), 'STATUS');
        },
      },
    };
  },
} satisfies Area;
