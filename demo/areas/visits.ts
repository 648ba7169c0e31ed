/*
 * Serves the technician's side of an order, from accepting to finishing. The plain steps share one
 * route builder that finds the order, runs a check if there is one, and leaves the change of state
 * to take in the orders area. Rejecting, leaving early and coming back have their own routes,
 * which test the state themselves before they change it. The live location is stored on the order,
 * and the arrival check measures from it, so a position has to be sent first.
 */
import type { Context } from 'hono';
import type { WireOf } from '#api/json/index.ts';
import type { WorkerArrivalLocationCheckModel } from '#api/worker-orders-models.ts';
import type { Area } from '../area.ts';
import { Refusal, succeed } from '../envelope.ts';
import type { Order, OrderStep } from '../orders/order.ts';
import { photosOf } from '../photos.ts';
import { metersBetween } from '../world/places.ts';
import { bookings, isLocated } from './bookings.ts';
import { orders } from './orders.ts';
import { timetable } from './timetable.ts';

const allowedRadiusMeters = 500;

/** What technicians do with an order: take it, travel, arrive, serve and finish. */
export const visits = {
  name: 'visits',
  open({ api, use }) {
    const { now } = use(timetable);
    const { hasTime } = use(bookings);
    const { take, cancel, notify, orderOf, describe } = use(orders);
    /** Where each service ended, or why that is unknown. */
    const completions = new Map<string, unknown>();

    const answer = (c: Context, order: Order) => succeed(c, describe(order, 'worker'));
    // The check runs before take and refuses by throwing, so a refused step leaves the order as it
    // was. Steps without a check rely on take alone.
    const step = (action: string, next: OrderStep, check?: (order: Order, c: Context) => Promise<void>) =>
      api.post(`/worker/orders/:orderId/${action}`, async (c) => {
        const order = orderOf(c, 'worker');
        await check?.(order, c);
        take(order, next);
        return answer(c, order);
      });

    step('accept', 'accept');
    step('depart', 'depart');
    step('complete', 'complete');
    // Counts the photos sent with this very request; one is enough.
    step('arrive', 'arrive', async (_, c) => {
      if ((await photosOf(c)).length === 0)
        throw new Refusal(422, 'PHOTO_REQUIRED', '请至少上传 1 张现场照片');
    });
    step('start-service', 'start', async (order, c) => {
      const { method, serviceCode, exceptionReason } = await c.req.parseBody();
      // Each method has its own condition: DIRECT passes only if the order asks for no code,
      // SERVICE_CODE only with the order's own code, and EXCEPTION only with a reason that isn't
      // empty.
      if (method === 'DIRECT' && order.requireServiceCode) {
        throw new Refusal(409, 'SERVICE_CODE_REQUIRED', '本单需要验证服务码');
      }
      if (method === 'SERVICE_CODE' && serviceCode !== order.serviceCode) {
        throw new Refusal(422, 'SERVICE_CODE_INVALID', '服务码不正确，请与客户核对');
      }
      if (method === 'EXCEPTION' && !exceptionReason) {
        throw new Refusal(422, 'REASON_REQUIRED', '请说明无法获取服务码的原因');
      }
    });

    api.post('/worker/orders/:orderId/reject', (c) => {
      const order = orderOf(c, 'worker');
      // This route doesn't go through take, so it tests the state itself: once accepted, an order
      // can no longer be rejected here.
      if (order.status !== 'PENDING_WORKER_ACCEPTANCE') {
        throw new Refusal(409, 'STATE_CHANGED', '订单状态已更新，请刷新后再操作');
      }
      cancel(order, 'WORKER_REJECTED');
      return answer(c, order);
    });

    // The technician leaves while the two sides still argue, and may come back afterwards.
    api.post('/worker/orders/:orderId/end-fulfillment', (c) => {
      const order = orderOf(c, 'worker');
      // Asks the same description that the client gets, so what the app offers and what the route
      // allows follow one rule.
      if (!describe(order, 'worker').canEndFulfillment) {
        throw new Refusal(409, 'STATE_CHANGED', '当前无法结束现场服务');
      }
      // Set before notify and the answer, so that both already show the visit as ended.
      order.endedAt = now();
      notify(order, 'STATUS');
      return answer(c, order);
    });
    api.post('/worker/orders/:orderId/resume-fulfillment', (c) => {
      const order = orderOf(c, 'worker');
      if (!describe(order, 'worker').canResumeFulfillment) {
        throw new Refusal(409, 'STATE_CHANGED', '当前无法恢复履约');
      }
      // The whole service has to fit again from now on, not just what was left of it: 60 minutes
      // booked twice need 120 free minutes.
      if (!hasTime(order.technician, now(), order.service.durationMinutes * order.quantity)) {
        throw new Refusal(409, 'WORKER_TIME_UNAVAILABLE', '你的档期已被其他订单占用');
      }
      // Clearing the end is what takes the visit up again; the time of leaving isn't kept.
      order.endedAt = undefined;
      notify(order, 'STATUS');
      return answer(c, order);
    });

    api.post('/worker/orders/:orderId/live-location', async (c) => {
      const order = orderOf(c, 'worker');
      const { latitude, longitude, accuracyMeters, locationAcquiredAt } = await c.req.json();
      // Each report replaces the one before, so only the latest position is known.
      order.position = { latitude, longitude, accuracyMeters, acquiredAt: locationAcquiredAt };
      notify(order, 'LOCATION');
      return succeed(c, {});
    });
    api.post('/worker/orders/:orderId/arrival-location-check', (c) => {
      const { position, address } = orderOf(c, 'worker');
      // Needs both ends of the distance: a position reported earlier and an address with
      // coordinates.
      if (!position || !isLocated(address)) {
        throw new Refusal(409, 'ORDER_LIVE_LOCATION_UNAVAILABLE', '尚未收到你的实时位置');
      }
      // The limit itself still counts as in range: 500 meters pass, 501 don't. The result is only
      // reported and changes nothing on the order.
      const distanceMeters = metersBetween(position, address);
      const { acquiredAt, ...point } = position;
      return succeed(c, {
        ...point,
        distanceMeters,
        allowedRadiusMeters,
        withinRange: distanceMeters <= allowedRadiusMeters,
        locationAcquiredAt: acquiredAt,
      } satisfies WireOf<typeof WorkerArrivalLocationCheckModel>);
    });
    api.post('/worker/orders/:orderId/completion-location', async (c) => {
      // The order is looked up before the body is read, so a refused lookup stores nothing. The
      // body is kept as sent, and a later one replaces it.
      completions.set(orderOf(c, 'worker').id, await c.req.json());
      return succeed(c, {});
    });

    return {
      actions: {
        // Undefined for an order whose technician has sent nothing yet.
        completionOf: (orderId: string) => completions.get(orderId),
      },
    };
  },
} satisfies Area;
