import { ApiConnectionException } from '#api/client/errors.ts';
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import type { DisputeResponsibility, ServiceStart } from '#api/worker-orders-api.ts';
import { deviceLocationServiceProvider } from '#core/location/device-location-service.ts';
import { workerOrderAfterSaleLookupProvider } from '#features/after-sales/providers.ts';
import { asyncProvider, command, family, lane, type Providers, type Ref } from '#runtime/providers/index.ts';
import { afterSaleIsActive, workerOrderCanShowFulfillmentAction } from '../../domain/fulfilment-rules.ts';
import { workerOrderRepositoryProvider } from '../../domain/worker-order-repository.ts';
import type { WorkerOrderTransition } from '../../domain/worker-order-steps.ts';
import { captureWorkerCompletionLocation } from './worker-order-completion-location.ts';
import { invalidateWorkerOrders, workerWorkbenchSummaryProvider } from './worker-order-lists.ts';
import { positionOf } from './worker-position.ts';
import { workerServiceIncidentProvider } from './worker-service-incident.ts';

/** Each of the technician's orders takes one change at a time, from whichever screen. */
export const workerOrderChanges = lane('workerOrderChanges');

interface AboutOrder {
  readonly orderId: string;
}

const ordersOf = (providers: Providers) => providers.read(workerOrderRepositoryProvider);

const changesOrder = {
  lane: workerOrderChanges,
  by: ({ orderId }: AboutOrder) => orderId,
  /** An answer brings the order along. Without one it is fetched, so that every screen shows how it stands. */
  async renew(ref: Ref, { orderId }: AboutOrder, done?: unknown) {
    ref.invalidate(workerWorkbenchSummaryProvider);
    if (!done) await ordersOf(ref).get(orderId);
  },
};

// Taking an order, or leaving it to others.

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
    return isOneOf(order, visitStatuses) ? order : undefined;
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
});

// The visit.

/** As a visit goes through them. A later one proves that a step was taken. */
const visitStatuses = ['ACCEPTED', 'EN_ROUTE', 'ARRIVED', 'IN_SERVICE', 'COMPLETED'] as const;
type VisitStatus = (typeof visitStatuses)[number];

const isOneOf = ({ status }: FulfillmentOrderModel, statuses: readonly string[]) => statuses.includes(status);
const hasPassed = (order: FulfillmentOrderModel, before: VisitStatus) =>
  isOneOf(order, visitStatuses.slice(visitStatuses.indexOf(before) + 1));

/** The step can't be taken any more: the order was cancelled, for example. */
export class OrderMovedOnException extends ApiConnectionException {
  override readonly name = 'OrderMovedOnException';

  constructor() {
    super('订单状态已更新，请按最新状态操作', { effect: 'refused' });
  }
}

interface TransitionRule {
  readonly label: string;
  /** What people read when the order shows that it wasn't made. */
  readonly missing: string;
  readonly isDone: (order: FulfillmentOrderModel) => boolean;
  readonly canBeMade: (order: FulfillmentOrderModel) => boolean;
}

const canGoOn = (order: FulfillmentOrderModel) =>
  !order.canResumeFulfillment && workerOrderCanShowFulfillmentAction(order);

const transitionRules: Readonly<Record<WorkerOrderTransition, TransitionRule>> = {
  depart: {
    label: '出发',
    missing: '订单仍待出发，请重试',
    isDone: (order) => hasPassed(order, 'ACCEPTED'),
    canBeMade: (order) => order.status === 'ACCEPTED' && canGoOn(order),
  },
  complete: {
    label: '服务完成',
    missing: '订单仍在服务中，请重试',
    isDone: (order) => hasPassed(order, 'IN_SERVICE'),
    canBeMade: (order) => order.status === 'IN_SERVICE' && (order.canCompleteWhilePaused || canGoOn(order)),
  },
  'end-fulfillment': {
    label: '结束现场服务',
    missing: '现场服务仍未结束，请重试',
    isDone: (order) => order.fulfillmentEndedAt !== undefined,
    canBeMade: (order) => order.canEndFulfillment,
  },
  'resume-fulfillment': {
    label: '恢复履约',
    missing: '订单仍未恢复履约，请重试',
    isDone: (order) => order.fulfillmentEndedAt === undefined && isOneOf(order, visitStatuses),
    canBeMade: (order) => order.canResumeFulfillment,
  },
};

interface Transition extends AboutOrder {
  readonly action: WorkerOrderTransition;
}

/** Takes a step of the visit that needs no more than saying so. It is known after a restart, too. */
export const moveOrder = command('moveOrder', {
  ...changesOrder,
  async send(ref, { orderId, action }: Transition) {
    const orders = ordersOf(ref);
    if (action === 'complete') {
      captureCompletionPlace(ref, orderId);
      return orders.completeService(orderId);
    }
    return orders.transition(
      orderId,
      action,
      action === 'resume-fulfillment' ? await positionAtDoor(ref) : undefined,
    );
  },
  async find(ref, { orderId, action }) {
    const { isDone, canBeMade } = transitionRules[action];
    const order = await ordersOf(ref).get(orderId);
    if (isDone(order)) return order;
    if (!canBeMade(order)) throw new OrderMovedOnException();
  },
  async renew(ref, transition, order) {
    if (order && transition.action === 'complete') submitCompletionPlace(ref, transition.orderId);
    await changesOrder.renew(ref, transition, order);
  },
  unclear({ action }, isMissing) {
    const { label, missing } = transitionRules[action];
    return isMissing ? missing : `${label}结果暂未确认，请刷新订单后再操作`;
  },
  lasting: true,
});

/** The server checks that the technician is back at the door. */
const positionAtDoor = async (ref: Ref) =>
  positionOf(
    await ref.read(deviceLocationServiceProvider).getCurrentObservationGcj02('arrivalVerification', true),
  );

/** Where the technician was when they ended the service. Nobody waits for it. */
const completionPlaceProvider = family((_orderId: string) =>
  asyncProvider(
    'completionPlace',
    (ref) => captureWorkerCompletionLocation(ref.read(deviceLocationServiceProvider)),
    { keep: 'untilSignOut' },
  ),
);

function captureCompletionPlace(ref: Ref, orderId: string) {
  ref.reset(completionPlaceProvider(orderId));
  ref.read(completionPlaceProvider(orderId));
}

function submitCompletionPlace(ref: Ref, orderId: string) {
  const place = completionPlaceProvider(orderId);
  // After a restart nobody knows it any more.
  if (!ref.exists(place)) return;
  ref
    .outcome(place)
    .then((location) => ordersOf(ref).submitCompletionLocation(orderId, location))
    .catch(() => undefined);
}

/** A form on site was taken if the visit has gone on, whatever was in the form. */
async function orderAfter(ref: Ref, orderId: string, before: VisitStatus) {
  const order = await ordersOf(ref).get(orderId);
  if (hasPassed(order, before)) return order;
  if (order.status !== before) throw new OrderMovedOnException();
}

interface Arrival extends AboutOrder {
  readonly filePaths: readonly string[];
  readonly remark: string;
}

export const confirmArrival = command('confirmArrival', {
  ...changesOrder,
  send: (ref, { orderId, filePaths, remark }: Arrival) =>
    ordersOf(ref).confirmArrival(orderId, filePaths, remark),
  find: (ref, { orderId }) => orderAfter(ref, orderId, 'EN_ROUTE'),
  wish: ({ orderId }) => orderId,
});

interface Start extends AboutOrder {
  readonly start: ServiceStart;
}

export const startService = command('startService', {
  ...changesOrder,
  send: (ref, { orderId, start }: Start) => ordersOf(ref).startService(orderId, start),
  find: (ref, { orderId }) => orderAfter(ref, orderId, 'ARRIVED'),
  wish: ({ orderId }) => orderId,
});

// What may go wrong on site. It brings no order back, though the order has changed.

const changesAside = {
  ...changesOrder,
  async renew(ref: Ref, { orderId }: AboutOrder) {
    invalidateWorkerOrders(ref);
    await ref.renew(workerServiceIncidentProvider(orderId));
  },
};

async function incidentIn(ref: Ref, { orderId }: AboutOrder, ...statuses: readonly string[]) {
  const incident = await ordersOf(ref).getServiceIncidentForOrder(orderId);
  return incident && statuses.includes(incident.status) ? incident : undefined;
}

/** The customer can't be reached at the door: from now on the wait counts. */
export const startWaiting = command('startWaiting', {
  ...changesAside,
  send: (ref, { orderId }: AboutOrder) => ordersOf(ref).startCustomerUnreachable(orderId),
  find: (ref, about) => incidentIn(ref, about, 'WAITING'),
});

export interface AboutIncident extends AboutOrder {
  readonly incidentId: string;
}

/** The customer has turned up. */
export const endWaiting = command('endWaiting', {
  ...changesAside,
  send: (ref, { incidentId }: AboutIncident) => ordersOf(ref).cancelServiceIncident(incidentId),
  find: (ref, about) => incidentIn(ref, about, 'CANCELLED'),
});

interface Evidence extends AboutIncident {
  readonly filePaths: readonly string[];
  readonly description: string;
}

export const submitEvidence = command('submitEvidence', {
  ...changesAside,
  send: (ref, { incidentId, filePaths, description }: Evidence) =>
    ordersOf(ref).submitServiceIncident(incidentId, filePaths, description),
  find: (ref, about) => incidentIn(ref, about, 'SUBMITTED', 'APPROVED_REFUNDING', 'APPROVED_SETTLING'),
  wish: ({ incidentId }) => incidentId,
});

interface Dispute extends AboutOrder {
  readonly responsibility: DisputeResponsibility;
  readonly reasonText: string;
}

/** Breaks a visit off. */
export const submitDispute = command('submitDispute', {
  ...changesAside,
  send: (ref, { orderId, responsibility, reasonText }: Dispute) =>
    ordersOf(ref).createServiceDispute(orderId, responsibility, reasonText),
  async find(ref, { orderId, reasonText }) {
    const order = await ordersOf(ref).get(orderId);
    const afterSale = await ref.read(workerOrderAfterSaleLookupProvider).current(order);
    const isThisOne = afterSaleIsActive(afterSale?.status) && afterSale?.reasonText === reasonText;
    return isThisOne ? afterSale : undefined;
  },
});
