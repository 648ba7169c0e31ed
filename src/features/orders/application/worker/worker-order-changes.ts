import { command, lane, type Providers, type Ref } from '#runtime/providers/index.ts';
import { workerOrderRepositoryProvider } from '../../domain/worker-order-repository.ts';
import { invalidateWorkerOrders, workerWorkbenchSummaryProvider } from './worker-order-lists.ts';

/** Each of the technician's orders takes one change at a time, from whichever screen. */
export const workerOrderChanges = lane('workerOrderChanges', ({ orderId }: AboutOrder) => orderId);

export interface AboutOrder {
  readonly orderId: string;
}

export const ordersOf = (providers: Providers) => providers.read(workerOrderRepositoryProvider);

/** Whoever has left the page would rely on a step that wasn't taken. */
export const stepElsewhere = { tellsElsewhere: '订单操作可能未成功，请返回订单查看' };

/** What all these changes have in common. */
export const changesOrder = {
  ...stepElsewhere,
  lane: workerOrderChanges,
  /** An answer brings the order along. Without one it is fetched, so that every screen shows how it stands. */
  async renew(ref: Ref, { orderId }: AboutOrder, done?: unknown) {
    ref.invalidate(workerWorkbenchSummaryProvider);
    if (!done) await ordersOf(ref).get(orderId);
  },
};

const decidesOrder = {
  ...changesOrder,
  /** Somebody else may have been quicker. */
  async renew(ref: Ref, about: AboutOrder, done?: unknown) {
    if (!done) invalidateWorkerOrders(ref);
    await changesOrder.renew(ref, about, done);
  },
};

export const acceptOrder = command('acceptOrder', {
  ...decidesOrder,
  send: (ref, { orderId }: AboutOrder) => ordersOf(ref).transition(orderId, 'accept'),
  async find(ref, { orderId }) {
    const order = await ordersOf(ref).get(orderId);
    return order.status !== 'PENDING_WORKER_ACCEPTANCE' && order.status !== 'CANCELLED' ? order : undefined;
  },
});

interface Rejection extends AboutOrder {
  readonly reason: string;
}

export const rejectOrder = command('rejectOrder', {
  ...decidesOrder,
  send: (ref, { orderId, reason }: Rejection) => ordersOf(ref).reject(orderId, reason),
  async find(ref, { orderId }) {
    const order = await ordersOf(ref).get(orderId);
    return order.status === 'CANCELLED' ? order : undefined;
  },
  overtaken: '订单已拒绝，以之前选择的原因为准',
});
