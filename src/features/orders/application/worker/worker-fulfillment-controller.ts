import { ApiConnectionException, ApiException, OperationTimeoutException } from '#api/client/errors.ts';
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import type { DisputeResponsibility, ServiceStart } from '#api/worker-orders-api.ts';
import { deviceLocationServiceProvider } from '#core/location/device-location-service.ts';
import { asyncProvider, family, Notifier, notifier } from '#runtime/providers/index.ts';
import { workerOrderCanShowFulfillmentAction } from '../../domain/fulfilment-rules.ts';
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

/** A step that must not be sent a second time while nobody knows what became of the first. */
interface ConfirmedStep {
  readonly label: string;
  readonly statusBefore: string;
  /** Any of them proves that the step was taken. */
  readonly statusesAfter: readonly string[];
  readonly retryText: string;
}

const confirmedSteps = {
  depart: {
    label: '出发',
    statusBefore: 'ACCEPTED',
    statusesAfter: ['EN_ROUTE', 'ARRIVED', 'IN_SERVICE', 'COMPLETED'],
    retryText: '订单仍待出发，请重试',
  },
  complete: {
    label: '服务完成',
    statusBefore: 'IN_SERVICE',
    statusesAfter: ['COMPLETED'],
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
    return this.submit((orders) => orders.confirmArrival(this.orderId, filePaths, remark));
  }

  startService(start: ServiceStart) {
    return this.submit((orders) => orders.startService(this.orderId, start));
  }

  /** The customer can't be reached at the door: from now on the wait counts. */
  startWaiting() {
    return this.submitAside((orders) => orders.startCustomerUnreachable(this.orderId));
  }

  /** The customer has turned up. */
  cancelWaiting(incidentId: string) {
    return this.submitAside((orders) => orders.cancelServiceIncident(incidentId));
  }

  submitEvidence(incidentId: string, filePaths: readonly string[], description: string) {
    return this.submitAside((orders) => orders.submitServiceIncident(incidentId, filePaths, description));
  }

  submitDispute(responsibility: DisputeResponsibility, reasonText: string) {
    return this.submitAside((orders) =>
      orders.createServiceDispute(this.orderId, responsibility, reasonText),
    );
  }

  /** For what brings no order back: the order has changed all the same. */
  private submitAside<Result>(send: (orders: WorkerOrderRepository) => Promise<Result>) {
    return this.submit(async (orders) => {
      const result = await send(orders);
      if (this.ref.alive) {
        invalidateWorkerOrders(this.ref);
        this.ref.invalidate(workerServiceIncidentProvider(this.orderId));
      }
      return result;
    });
  }

  private async submit<Result>(
    send: (orders: WorkerOrderRepository) => Promise<Result>,
  ): Promise<Result | undefined> {
    if (this.state) return undefined;
    const { ref } = this;
    const release = ref.hold();
    this.state = true;
    try {
      const result = await send(ref.read(workerOrderRepositoryProvider));
      if (!ref.alive) return undefined;
      ref.invalidate(workerWorkbenchSummaryProvider);
      return result;
    } catch (error) {
      if (!ref.alive) return undefined;
      const isTooLate = error instanceof ApiException && error.statusCode === 409;
      if (isTooLate) catchUpWithWorkerOrder(ref, this.orderId);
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
      if (!isUncertain(error)) {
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
    const { label, statusBefore, statusesAfter }: ConfirmedStep = confirmedSteps[action];
    const order = await orders.get(this.orderId).catch((error) => {
      if (error instanceof ApiException && !isUncertain(error)) throw error;
      throw new ApiConnectionException(`${label}结果暂未确认，请刷新订单后再操作`, { cause: error });
    });
    if (statusesAfter.includes(order.status)) {
      await this.finish(orders, action);
      return order;
    }
    await this.ref.read(unconfirmedStepsProvider).remove(`${this.orderId} ${action}`);
    const canRepeat =
      (action === 'complete' && order.canCompleteWhilePaused) ||
      (!order.canResumeFulfillment && workerOrderCanShowFulfillmentAction(order));
    if (order.status === statusBefore && canRepeat) return undefined;
    throw new ApiConnectionException('订单状态已更新，请按最新状态操作');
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

/** The step may have been taken though no usable answer came. */
function isUncertain(error: unknown) {
  if (error instanceof ApiException) return error.statusCode === 408 || error.statusCode >= 500;
  return error instanceof ApiConnectionException || error instanceof OperationTimeoutException;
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
