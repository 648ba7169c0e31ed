import { outcomeIsUnknown } from '#api/client/errors.ts';
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { BusyMap } from '#runtime/async/busy-map.ts';
import { Notifier, notifier } from '#runtime/providers/index.ts';
import { workerOrderRepositoryProvider } from '../../domain/worker-order-repository.ts';
import {
  catchUpWithWorkerOrder,
  invalidateWorkerOrders,
  workerWorkbenchSummaryProvider,
} from './worker-order-lists.ts';

export type WorkerOrderDecision = 'accept' | 'reject';

/**
 * Takes new orders or leaves them to others. The state is the orders that are being decided; a second decision about
 * one of them does nothing and returns nothing.
 */
export class WorkerOrderDecisionController extends Notifier<ReadonlyMap<string, WorkerOrderDecision>> {
  private readonly decisions = new BusyMap<string, WorkerOrderDecision>((decisions) => {
    this.state = decisions;
  });

  override build(): ReadonlyMap<string, WorkerOrderDecision> {
    return new Map();
  }

  accept(orderId: string) {
    return this.decide(orderId, 'accept', () => this.orders.transition(orderId, 'accept'));
  }

  reject(orderId: string, reason: string) {
    return this.decide(orderId, 'reject', () => this.orders.reject(orderId, reason));
  }

  private get orders() {
    return this.ref.read(workerOrderRepositoryProvider);
  }

  private async decide(
    orderId: string,
    decision: WorkerOrderDecision,
    send: () => Promise<FulfillmentOrderModel>,
  ): Promise<FulfillmentOrderModel | undefined> {
    const { ref } = this;
    const release = ref.hold();
    try {
      const order = await this.decisions.run(orderId, decision, () => this.send(orderId, decision, send));
      if (!ref.alive) return undefined;
      ref.invalidate(workerWorkbenchSummaryProvider);
      return order;
    } catch (error) {
      if (!ref.alive) return undefined;
      // Somebody else may have been quicker. The technician sees that at once; everything loads behind it.
      catchUpWithWorkerOrder(ref, orderId);
      invalidateWorkerOrders(ref);
      throw error;
    } finally {
      release();
    }
  }

  /** A decision that arrived counts, also if the word of it got lost. */
  private async send(
    orderId: string,
    decision: WorkerOrderDecision,
    send: () => Promise<FulfillmentOrderModel>,
  ) {
    try {
      return await send();
    } catch (error) {
      if (!outcomeIsUnknown(error)) throw error;
      const order = await this.orders.get(orderId).catch(() => undefined);
      if (order?.status !== (decision === 'accept' ? 'ACCEPTED' : 'CANCELLED')) throw error;
      return order;
    }
  }
}

export const workerOrderDecisionProvider = notifier(
  'workerOrderDecision',
  () => new WorkerOrderDecisionController(),
);
