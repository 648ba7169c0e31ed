import { asyncProvider, command, family, type Ref } from '#runtime/providers/index.ts';
import { workerOrderRepositoryProvider } from '../../domain/worker-order-repository.ts';
import { workerOrderRealtimeProvider } from '../order-realtime-controller.ts';
import { type AboutOrder, changesOrder, ordersOf } from './worker-order-changes.ts';
import { invalidateWorkerOrders } from './worker-order-lists.ts';
import { OrderMovedOnException } from './worker-visit.ts';

/** What is going on about a customer who couldn't be reached, if anything. */
export const workerServiceIncidentProvider = family((orderId: string) =>
  asyncProvider('workerServiceIncident', (ref) => {
    ref.listen(workerOrderRealtimeProvider, ({ reconnected, change }) => {
      if (reconnected || change?.orderId === orderId) ref.invalidateSelf();
    });
    return ref.watch(workerOrderRepositoryProvider).getServiceIncidentForOrder(orderId);
  }),
);

/** For changes that bring no order back: it has changed all the same. */
export const incidentChange = {
  ...changesOrder,
  async renew(ref: Ref, { orderId }: AboutOrder) {
    invalidateWorkerOrders(ref);
    await Promise.all([ref.renew(workerServiceIncidentProvider(orderId)), ordersOf(ref).get(orderId)]);
  },
};

async function incidentIn(ref: Ref, { orderId }: AboutOrder, ...statuses: readonly string[]) {
  const incident = await ordersOf(ref).getServiceIncidentForOrder(orderId);
  return incident && statuses.includes(incident.status) ? incident : undefined;
}

/** The customer can't be reached at the door: from now on the wait counts. */
export const startWaiting = command('startWaiting', {
  ...incidentChange,
  send: (ref, { orderId }: AboutOrder) => ordersOf(ref).startCustomerUnreachable(orderId),
  find: (ref, about) => incidentIn(ref, about, 'WAITING'),
});

interface AboutIncident extends AboutOrder {
  readonly incidentId: string;
}

/** The customer has turned up. */
export const endWaiting = command('endWaiting', {
  ...incidentChange,
  send: (ref, { incidentId }: AboutIncident) => ordersOf(ref).cancelServiceIncident(incidentId),
  find: (ref, about) => incidentIn(ref, about, 'CANCELLED'),
});

interface Evidence extends AboutIncident {
  readonly filePaths: readonly string[];
  readonly description: string;
}

export const submitEvidence = command('submitEvidence', {
  ...incidentChange,
  send: (ref, { incidentId, filePaths, description }: Evidence) =>
    ordersOf(ref).submitServiceIncident(incidentId, filePaths, description),
  async find(ref, { orderId, incidentId }) {
    const incident = await ordersOf(ref).getServiceIncidentForOrder(orderId);
    if (incident?.id !== incidentId || incident.status === 'CANCELLED') throw new OrderMovedOnException();
    // Whatever else has become of it began with the evidence.
    return incident.status === 'WAITING' ? undefined : incident;
  },
  overtaken: '之前的凭证已提交审核，这次填写的内容未提交',
});
