import { randomUUID } from 'node:crypto';
import type { Context } from 'hono';
import type { Area } from '../area.ts';
import { Refusal, succeed } from '../envelope.ts';
import { describeIncident, maximumPhotos, minimumPhotos } from '../orders/describe-after-sale.ts';
import { type Incident, lastIncident, type Order, type Photo } from '../orders/order.ts';
import { cancellationPolicy, refundTerms } from '../orders/refund-rules.ts';
import { photosOf } from '../photos.ts';
import { afterSales } from './after-sales.ts';
import { orders } from './orders.ts';
import { sessions } from './sessions.ts';
import { timetable } from './timetable.ts';

/** The technician stands at the door, and the customer can't be reached. */
export const incidents = {
  name: 'incidents',
  open({ api, use }) {
    const { accountOf } = use(sessions);
    const { now } = use(timetable);
    const { all: allOrders, moveAfterSale, moveIncident, orderOf, named } = use(orders);
    const { begin: beginAfterSale, propose, close } = use(afterSales);

    const begin = (order: Order): Incident => {
      if (order.status !== 'ARRIVED') throw new Refusal(409, 'STATE_CHANGED', '到达服务地址后才能开始等待');
      const wait = cancellationPolicy.customerUnreachableWaitMinutes * 60_000;
      const incident: Incident = {
        id: randomUUID(),
        startedAt: now(),
        waitUntil: new Date(now().getTime() + wait),
        status: 'WAITING',
        photos: [],
      };
      const terms = refundTerms(order, 'CUSTOMER_UNREACHABLE', now());
      beginAfterSale(order, propose(order, 'CUSTOMER_UNREACHABLE', undefined, terms), {
        initiator: 'WORKER',
        status: 'PREPARING',
        incident,
      });
      return incident;
    };

    const afterSaleOf = (order: Order, incident: Incident) => {
      const afterSale = order.afterSales.find((candidate) => candidate.incident === incident);
      if (!afterSale) throw new Error(`Incident ${incident.id} has no after-sale`);
      return afterSale;
    };

    const submit = (order: Order, incident: Incident, photos: readonly Photo[], description?: string) => {
      if (incident.waitUntil > now()) throw new Refusal(409, 'WAIT_NOT_OVER', '等待时间尚未结束');
      if (photos.length < minimumPhotos || photos.length > maximumPhotos) {
        throw new Refusal(
          422,
          'PHOTO_COUNT_INVALID',
          `请上传 ${minimumPhotos} 至 ${maximumPhotos} 张联系凭证`,
        );
      }
      moveIncident(order, incident, 'submit');
      incident.photos = photos;
      incident.description = description;
      incident.submittedAt = now();
      moveAfterSale(afterSaleOf(order, incident), 'technicianSubmitsRecord');
    };

    const customerTurnsUp = (order: Order, incident: Incident) => {
      moveIncident(order, incident, 'customerTurnsUp');
      close(afterSaleOf(order, incident), 'CUSTOMER_RECONNECTED');
    };

    const mine = (c: Context) => {
      const { id } = accountOf(c);
      const found = allOrders
        .filter(({ technician }) => technician.accountId === id)
        .flatMap((order) => order.afterSales)
        .flatMap(({ order, incident }) => (incident ? { order, incident } : []))
        .find(({ incident }) => incident.id === c.req.param('incidentId'));
      if (!found) throw new Refusal(404, 'SERVICE_INCIDENT_NOT_FOUND', '处理记录不存在');
      return found;
    };

    api.get('/worker/orders/:orderId/service-incident', (c) => {
      const order = orderOf(c, 'worker');
      const incident = lastIncident(order);
      return succeed(c, incident ? describeIncident(order, incident) : null);
    });
    api.post('/worker/orders/:orderId/service-incidents/customer-unreachable', (c) => {
      const order = orderOf(c, 'worker');
      return succeed(c, describeIncident(order, begin(order)));
    });
    api.post('/worker/service-incidents/:incidentId/submit', async (c) => {
      const { order, incident } = mine(c);
      const { description } = await c.req.parseBody();
      submit(order, incident, await photosOf(c), description ? String(description) : undefined);
      return succeed(c, describeIncident(order, incident));
    });
    api.post('/worker/service-incidents/:incidentId/cancel', (c) => {
      const { order, incident } = mine(c);
      customerTurnsUp(order, incident);
      return succeed(c, describeIncident(order, incident));
    });

    const last = (orderId: string) => {
      const order = named(orderId);
      const incident = lastIncident(order);
      if (!incident) throw new Error(`Nobody was missed for ${order.orderNo}`);
      return { order, incident };
    };
    return {
      begin,
      submit,
      actions: {
        begin: (orderId: string) => begin(named(orderId)).id,
        /** With a photo. The wait must be over. */
        submit: (orderId: string, description = '多次拨打电话无人接听') =>
          submit(last(orderId).order, last(orderId).incident, [samplePhoto], description),
      },
    };
  },
} satisfies Area;

/** One white point. */
export const samplePhoto: Photo = {
  id: 'sample',
  type: 'image/gif',
  bytes: new Uint8Array(
    Buffer.from('R0lGODlhAQABAIAAAP///wAAACH5BAAAAAAALAAAAAABAAEAAAICRAEAOw==', 'base64'),
  ),
};
