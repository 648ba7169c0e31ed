/*
 * Sends the technician's steps through a visit as commands, and tells from a freshly fetched order
 * whether such a step was taken. In each command, `find` returns the order if the step shows in
 * it, throws if the step can't be made any more, and returns nothing while it is still open. Four
 * steps share one command and a table of rules; arriving and starting carry a form and go by the
 * status alone. Completing also captures a location in the background, which is submitted once the
 * order is there.
 */
import { ApiConnectionException } from '#api/client/errors.ts';
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import type { ServiceStart } from '#api/worker-orders-api.ts';
import { deviceLocationServiceProvider } from '#core/location/device-location-service.ts';
import { asyncProvider, command, family, type Ref } from '#runtime/providers/index.ts';
import { workerOrderCanShowFulfillmentAction } from '../../domain/fulfilment-rules.ts';
import type { WorkerOrderTransition } from '../../domain/worker-order-steps.ts';
import { type AboutOrder, changesOrder, ordersOf } from './worker-order-changes.ts';
import { captureWorkerCompletionLocation } from './worker-order-completion-location.ts';
import { positionOf } from './worker-position.ts';

/** As a visit goes through them. A later one proves that a step was taken. */
const visitStatuses = ['ACCEPTED', 'EN_ROUTE', 'ARRIVED', 'IN_SERVICE', 'COMPLETED'] as const;
type VisitStatus = (typeof visitStatuses)[number];

const isOneOf = ({ status }: FulfillmentOrderModel, statuses: readonly string[]) => statuses.includes(status);
/**
 * The slice begins after the given status, so for IN_SERVICE it leaves only COMPLETED. A status
 * outside the list, such as CANCELLED, has passed nothing.
 */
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

/**
 * An order that can be resumed has to be resumed first, so it can't go on even if its actions may
 * be shown.
 */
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
    // With canCompleteWhilePaused a visit can be completed without being resumed, which canGoOn
    // alone would refuse.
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
    // A missing end time isn't enough, as a cancelled order may have none either: the status must
    // still belong to a visit.
    isDone: (order) => order.fulfillmentEndedAt === undefined && isOneOf(order, visitStatuses),
    canBeMade: (order) => order.canResumeFulfillment,
  },
};

interface Transition extends AboutOrder {
  readonly action: WorkerOrderTransition;
}

/** Takes a step of the visit that needs no more than saying so. */
export const moveOrder = command('moveOrder', {
  ...changesOrder,
  separate: true,
  // Completing starts the capture before the request goes out and doesn't wait for it. Resuming
  // does wait for the position, so if that fails, nothing is sent. The other steps go without a
  // place.
  async send(ref, { orderId, action }: Transition) {
    const orders = ordersOf(ref);
    if (action === 'complete') {
      captureCompletionPlace(ref, orderId);
      return orders.completeService(orderId);
    }
    const place = action === 'resume-fulfillment' ? await positionAtDoor(ref) : undefined;
    return orders.transition(orderId, action, place);
  },
  async find(ref, { orderId, action }) {
    const { isDone, canBeMade } = transitionRules[action];
    const order = await ordersOf(ref).get(orderId);
    // This comes first because a step that was taken can't be made again: after departing, the
    // order is EN_ROUTE, and `canBeMade` would turn a success into an exception.
    if (isDone(order)) return order;
    if (!canBeMade(order)) throw new OrderMovedOnException();
  },
  async renew(ref, transition, order) {
    // Without an order there is no completion to add a place to. The submission isn't awaited, so
    // it doesn't delay the shared renewal, which has to be called here because this method
    // replaces it.
    if (order && transition.action === 'complete') submitCompletionPlace(ref, transition.orderId);
    await changesOrder.renew(ref, transition, order);
  },
  unclear({ action }, isMissing) {
    const { label, missing } = transitionRules[action];
    return isMissing ? missing : `${label}结果暂未确认，请刷新订单后再操作`;
  },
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
  // The reset drops the place of an earlier attempt at the same order; otherwise a second attempt
  // would submit where the first was made.
  ref.reset(completionPlaceProvider(orderId));
  ref.read(completionPlaceProvider(orderId));
}

/**
 * Waits for the capture that began with the request. If the capture or the submission fails, the
 * error ends here and the completion stands without a place.
 */
function submitCompletionPlace(ref: Ref, orderId: string) {
  ref
    .outcome(completionPlaceProvider(orderId))
    .then((location) => ordersOf(ref).submitCompletionLocation(orderId, location))
    .catch(() => undefined);
}

/** A form on site was taken if the visit has gone on, whatever was in the form. */
async function orderAfter(ref: Ref, orderId: string, before: VisitStatus) {
  // For EN_ROUTE, an order that is ARRIVED or further is returned, one still EN_ROUTE gives
  // undefined, and one that is CANCELLED throws.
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
  overtaken: '已确认到达，以之前提交的凭证为准',
});

interface Start extends AboutOrder {
  readonly start: ServiceStart;
}

export const startService = command('startService', {
  ...changesOrder,
  send: (ref, { orderId, start }: Start) => ordersOf(ref).startService(orderId, start),
  find: (ref, { orderId }) => orderAfter(ref, orderId, 'ARRIVED'),
  // Once the service runs, it matters only how somebody has explained that they had no code.
  wish: ({ start: { exceptionReason, filePaths } }) => [exceptionReason, filePaths],
  overtaken: '服务已开始，这次填写的内容未提交',
});
