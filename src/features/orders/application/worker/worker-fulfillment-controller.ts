import { ApiConnectionException, ApiException, isConflict, outcomeIsUnknown } from '#api/client/errors.ts';
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import type { DisputeResponsibility, ServiceStart } from '#api/worker-orders-api.ts';
import { deviceLocationServiceProvider } from '#core/location/device-location-service.ts';
import { workerOrderAfterSaleLookupProvider } from '#features/after-sales/providers.ts';
import { asyncProvider, family, Notifier, notifier } from '#runtime/providers/index.ts';
import { afterSaleIsActive, workerOrderCanShowFulfillmentAction } from '../../domain/fulfilment-rules.ts';
import {
  type WorkerOrderRepository,
  workerOrderRepositoryProvider,
} from '../../domain/worker-order-repository.ts';
import type { WorkerOrderTransition } from '../../domain/worker-order-steps.ts';
import { workerOrderRealtimeProvider } from '../order-realtime-controller.ts';
import { unconfirmedStepsProvider } from './unconfirmed-steps.ts';
import { captureWorkerCompletionLocation } from './worker-order-completion-location.ts';
import {
  catchUpWithWorkerOrder,
  invalidateWorkerOrders,
  workerWorkbenchSummaryProvider,
} from './worker-order-lists.ts';
import { positionOf } from './worker-position.ts';

/** As a visit goes through them. A later one proves that a step was taken. */
const visitStatuses = ['ACCEPTED', 'EN_ROUTE', 'ARRIVED', 'IN_SERVICE', 'COMPLETED'] as const;
type VisitStatus = (typeof visitStatuses)[number];

const hasPassed = ({ status }: FulfillmentOrderModel, before: VisitStatus) =>
  visitStatuses.slice(visitStatuses.indexOf(before) + 1).some((later) => later === status);

/** The step can't be taken any more: the order was cancelled, for example. */
export class OrderMovedOnException extends ApiConnectionException {
  override readonly name = 'OrderMovedOnException';

  constructor() {
    super('订单状态已更新，请按最新状态操作');
  }
}

/** A step that must not be sent a second time while nobody knows what became of the first. */
interface ConfirmedStep {
  readonly label: string;
  readonly statusBefore: VisitStatus;
  readonly retryText: string;
}

const confirmedSteps = {
  depart: {
    label: '出发',
    statusBefore: 'ACCEPTED',
    retryText: '订单仍待出发，请重试',
  },
  complete: {
    label: '服务完成',
    statusBefore: 'IN_SERVICE',
    retryText: '订单仍在服务中，请重试',
  },
} satisfies Record<string, ConfirmedStep>;

type ConfirmedAction = keyof typeof confirmedSteps;

/**
 * The one way to move an order on site. The state says whether a step is under way, from whichever screen: another one
 * then does nothing and returns nothing, and neither does one whose account has gone meanwhile.
 */
export class WorkerFulfillmentController extends Notifier<boolean> {
  private readonly orderId: string;

  constructor(orderId: string) {
    super();
    this.orderId = orderId;
  }

  override build() {
    return false;
  }

  transition(action: WorkerOrderTransition): Promise<FulfillmentOrderModel | undefined> {
    return this.submit((orders) => {
      if (action === 'depart' || action === 'complete') return this.confirmedTransition(orders, action);
      return action === 'resume-fulfillment' ? this.resume(orders) : orders.transition(this.orderId, action);
    });
  }

  confirmArrival(filePaths: readonly string[], remark: string) {
    return this.submit(
      (orders) => orders.confirmArrival(this.orderId, filePaths, remark),
      (orders) => this.orderAfter('EN_ROUTE', orders),
    );
  }

  startService(start: ServiceStart) {
    return this.submit(
      (orders) => orders.startService(this.orderId, start),
      (orders) => this.orderAfter('ARRIVED', orders),
    );
  }

  /** The customer can't be reached at the door: from now on the wait counts. */
  startWaiting() {
    return this.submitAside((orders) => orders.startCustomerUnreachable(this.orderId));
  }

  /** The customer has turned up. */
  cancelWaiting(incidentId: string) {
    return this.submitAside(
      (orders) => orders.cancelServiceIncident(incidentId),
      (orders) => this.incidentIn(['CANCELLED'], incidentId, orders),
    );
  }

  submitEvidence(incidentId: string, filePaths: readonly string[], description: string) {
    return this.submitAside(
      (orders) => orders.submitServiceIncident(incidentId, filePaths, description),
      (orders) =>
        this.incidentIn(['SUBMITTED', 'APPROVED_REFUNDING', 'APPROVED_SETTLING'], incidentId, orders),
    );
  }

  submitDispute(responsibility: DisputeResponsibility, reasonText: string) {
    return this.submitAside(
      (orders) => orders.createServiceDispute(this.orderId, responsibility, reasonText),
      async (orders) => {
        const order = await orders.get(this.orderId);
        const afterSale = await this.ref.read(workerOrderAfterSaleLookupProvider).current(order);
        const isThisOne = afterSaleIsActive(afterSale?.status) && afterSale?.reasonText === reasonText;
        return isThisOne ? afterSale : undefined;
      },
    );
  }

  private async orderAfter(before: VisitStatus, orders: WorkerOrderRepository) {
    const order = await orders.get(this.orderId);
    if (hasPassed(order, before)) return order;
    if (order.status !== before) throw new OrderMovedOnException();
  }

  private async incidentIn(statuses: readonly string[], id: string, orders: WorkerOrderRepository) {
    const incident = await orders.getServiceIncidentForOrder(this.orderId);
    return incident?.id === id && statuses.includes(incident.status) ? incident : undefined;
  }

  /** For what brings no order back: the order has changed all the same. */
  private submitAside<Result>(send: Call<Result>, find?: Call<Result | undefined>) {
    return this.submit(async (orders) => {
      const result = await sendOrFind(orders, send, find);
      if (this.ref.alive) {
        invalidateWorkerOrders(this.ref);
        this.ref.invalidate(workerServiceIncidentProvider(this.orderId));
      }
      return result;
    });
  }

  private async submit<Result>(
    send: Call<Result>,
    find?: Call<Result | undefined>,
  ): Promise<Result | undefined> {
    if (this.state) return undefined;
    const { ref } = this;
    const release = ref.hold();
    this.state = true;
    try {
      const result = await sendOrFind(ref.read(workerOrderRepositoryProvider), send, find);
      if (!ref.alive) return undefined;
      ref.invalidate(workerWorkbenchSummaryProvider);
      return result;
    } catch (error) {
      if (!ref.alive) return undefined;
      if (isConflict(error) || outcomeIsUnknown(error)) catchUpWithWorkerOrder(ref, this.orderId);
      throw error;
    } finally {
      if (ref.alive) this.state = false;
      release();
    }
  }

  /** The server checks that the technician is back at the door. */
  private async resume(orders: WorkerOrderRepository) {
    const device = this.ref.read(deviceLocationServiceProvider);
    const observation = await device.getCurrentObservationGcj02('arrivalVerification', true);
    return orders.transition(this.orderId, 'resume-fulfillment', positionOf(observation));
  }

  private async confirmedTransition(orders: WorkerOrderRepository, action: ConfirmedAction) {
    const { ref, orderId } = this;
    const unconfirmed = ref.read(unconfirmedStepsProvider);
    const key = `${orderId} ${action}`;
    if (await unconfirmed.has(key)) {
      const order = await this.readBack(orders, action);
      if (order) return order;
    }
    const isCompletion = action === 'complete';
    const place = isCompletion
      ? captureWorkerCompletionLocation(ref.read(deviceLocationServiceProvider))
      : undefined;
    await unconfirmed.add(key, place);
    try {
      const order = await (isCompletion
        ? orders.completeService(orderId)
        : orders.transition(orderId, action));
      await this.finish(orders, action);
      return order;
    } catch (error) {
      if (!outcomeIsUnknown(error)) {
        await unconfirmed.remove(key);
        throw error;
      }
      const order = await this.readBack(orders, action);
      if (order) return order;
      throw new ApiConnectionException(confirmedSteps[action].retryText);
    }
  }

  /** The order if the step was taken, nothing if it can be sent again. */
  private async readBack(orders: WorkerOrderRepository, action: ConfirmedAction) {
    const { label, statusBefore }: ConfirmedStep = confirmedSteps[action];
    const order = await orders.get(this.orderId).catch((error) => {
      if (error instanceof ApiException && !outcomeIsUnknown(error)) throw error;
      throw new ApiConnectionException(`${label}结果暂未确认，请刷新订单后再操作`, { cause: error });
    });
    if (hasPassed(order, statusBefore)) {
      await this.finish(orders, action);
      return order;
    }
    await this.ref.read(unconfirmedStepsProvider).remove(`${this.orderId} ${action}`);
    const canRepeat =
      (action === 'complete' && order.canCompleteWhilePaused) ||
      (!order.canResumeFulfillment && workerOrderCanShowFulfillmentAction(order));
    if (order.status === statusBefore && canRepeat) return undefined;
    throw new OrderMovedOnException();
  }

  /** Nobody waits for the place where the service ended to be sent. */
  private async finish(orders: WorkerOrderRepository, action: ConfirmedAction) {
    const unconfirmed = this.ref.read(unconfirmedStepsProvider);
    const key = `${this.orderId} ${action}`;
    void unconfirmed
      .placeOf(key)
      ?.then((place) => unconfirmed.isOpen && orders.submitCompletionLocation(this.orderId, place))
      .catch(() => undefined);
    await unconfirmed.remove(key);
  }
}

type Call<Result> = (orders: WorkerOrderRepository) => Promise<Result>;

/**
 * If only the answer to a form got lost, the next try comes too late, and nobody would know why. So where a form has
 * failed, `find` returns what it has brought, if it did arrive.
 */
async function sendOrFind<Result>(
  orders: WorkerOrderRepository,
  send: Call<Result>,
  find: Call<Result | undefined> | undefined,
): Promise<Result> {
  try {
    return await send(orders);
  } catch (error) {
    if (!find || !(outcomeIsUnknown(error) || isConflict(error))) throw error;
    const found = await find(orders).catch((reason) => {
      throw reason instanceof OrderMovedOnException ? reason : error;
    });
    if (found === undefined) throw error;
    return found;
  }
}

export const workerFulfillmentProvider = family((orderId: string) =>
  notifier('workerFulfillment', () => new WorkerFulfillmentController(orderId)),
);

/** What is going on about a customer who couldn't be reached, if anything. */
export const workerServiceIncidentProvider = family((orderId: string) =>
  asyncProvider('workerServiceIncident', (ref) => {
    ref.listen(workerOrderRealtimeProvider, ({ reconnected, change }) => {
      if (reconnected || change?.orderId === orderId) ref.invalidateSelf();
    });
    return ref.watch(workerOrderRepositoryProvider).getServiceIncidentForOrder(orderId);
  }),
);

/** What breaking off a visit would mean. A failure waits for the technician: it is asked for in a hurry. */
export const workerDisputePreviewProvider = family(
  ({
    orderId,
    responsibility,
  }: {
    readonly orderId: string;
    readonly responsibility: DisputeResponsibility;
  }) =>
    asyncProvider(
      'workerDisputePreview',
      (ref) => ref.watch(workerOrderRepositoryProvider).previewServiceDispute(orderId, responsibility),
      { retry: false },
    ),
);
