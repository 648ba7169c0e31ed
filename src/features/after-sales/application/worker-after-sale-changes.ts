import { isConflict, outcomeIsUnknown } from '#api/client/errors.ts';
import type { WorkerAfterSaleAnswer } from '#api/worker-after-sales-api.ts';
import type { WorkerAfterSaleModel } from '#api/worker-after-sales-models.ts';
import { StateError } from '#core/errors/state-error.ts';
import { invalidateWorkerOrders, workerOrderRepositoryProvider } from '#features/orders/providers.ts';
import { BusyMap } from '#runtime/async/busy-map.ts';
import { Notifier, notifier } from '#runtime/providers/index.ts';
import { workerAfterSalesRepositoryProvider } from '../domain/worker-after-sales-repository.ts';
import { workerAfterSaleDetailProvider, workerAfterSalesProvider } from './worker-after-sales.ts';

export type WorkerAfterSaleChange = 'respond' | 'withdraw' | 'review' | 'withdrawIncident';

/** The technician looked at another plan than the one that stands now. */
export class AfterSaleChangedError extends StateError {
  constructor() {
    super('售后方案已更新，请重新确认');
  }
}

/**
 * What a technician does about after-sales, each after-sale by one change at a time: a second one does nothing and
 * returns false. The state is what is under way. Changes go on when their screen has gone.
 */
export class WorkerAfterSaleChangeController extends Notifier<ReadonlyMap<string, WorkerAfterSaleChange>> {
  private readonly changes = new BusyMap<string, WorkerAfterSaleChange>((changes) => {
    this.state = changes;
  });

  override build(): ReadonlyMap<string, WorkerAfterSaleChange> {
    return new Map();
  }

  /** Answers a customer who wants money back. `seen` is what the technician had before their eyes. */
  async respond(seen: WorkerAfterSaleModel, answer: WorkerAfterSaleAnswer): Promise<boolean> {
    const { value: current, loading, error } = this.ref.read(workerAfterSaleDetailProvider(seen.id));
    if (!current || loading || error !== undefined) throw new StateError('请等待售后信息更新后重试');
    if (current.status !== 'WAITING_WORKER' || planOf(current) !== planOf(seen)) {
      throw new AfterSaleChangedError();
    }
    if (answer.decision === 'REJECT' && answer.statement.trim().length < 2) {
      throw new StateError('请填写拒绝原因');
    }
    return this.changeAfterSale(seen.id, 'respond', () => this.send(seen, answer));
  }

  /** An answer that arrived counts, also if the word of it got lost. */
  private async send(seen: WorkerAfterSaleModel, answer: WorkerAfterSaleAnswer) {
    try {
      return await this.afterSales.respond(seen.id, answer);
    } catch (error) {
      if (!outcomeIsUnknown(error) && !isConflict(error)) throw error;
      const current = await this.afterSales.get(seen.id).catch(() => undefined);
      if (!current || current.workerResponses.length <= seen.workerResponses.length) throw error;
      return current;
    }
  }

  /** Takes back the technician's own wish to cancel. */
  withdraw(afterSaleId: string): Promise<boolean> {
    return this.changeAfterSale(afterSaleId, 'withdraw', () => this.afterSales.withdraw(afterSaleId));
  }

  /** Has the platform decide on that wish. */
  requestReview(afterSaleId: string): Promise<boolean> {
    const request = () => this.afterSales.requestCancellationReview(afterSaleId);
    return this.changeAfterSale(afterSaleId, 'review', request);
  }

  /** The customer who couldn't be reached at the door has turned up after all. */
  withdrawIncident(incidentId: string, afterSaleId?: string): Promise<boolean> {
    const withdraw = () => this.ref.read(workerOrderRepositoryProvider).cancelServiceIncident(incidentId);
    return this.change(afterSaleId ?? incidentId, 'withdrawIncident', withdraw, afterSaleId);
  }

  private get afterSales() {
    return this.ref.read(workerAfterSalesRepositoryProvider);
  }

  private changeAfterSale(
    afterSaleId: string,
    kind: WorkerAfterSaleChange,
    send: () => Promise<WorkerAfterSaleModel>,
  ) {
    const { ref } = this;
    const sendAndShow = async () => {
      const changed = await send();
      const detail = workerAfterSaleDetailProvider(afterSaleId);
      if (ref.alive && ref.exists(detail)) ref.notifier(detail).show(changed);
    };
    return this.change(afterSaleId, kind, sendAndShow, afterSaleId);
  }

  private async change(
    key: string,
    kind: WorkerAfterSaleChange,
    send: () => Promise<unknown>,
    afterSaleId: string | undefined,
  ): Promise<boolean> {
    const { ref } = this;
    const release = ref.hold();
    const loadAnew = () => {
      if (!ref.alive) return;
      invalidateWorkerOrders(ref);
      ref.invalidate(workerAfterSalesProvider);
      if (afterSaleId !== undefined) ref.invalidate(workerAfterSaleDetailProvider(afterSaleId));
    };
    try {
      const isDone = await this.changes.run(key, kind, async () => {
        await send();
        return true;
      });
      if (isDone) loadAnew();
      return isDone === true && ref.alive;
    } catch (error) {
      // A refused answer can be corrected and sent again at once; anything else may have another state by now.
      if (kind !== 'respond') loadAnew();
      throw error;
    } finally {
      release();
    }
  }
}

/** What an answer agrees to or refuses. */
const planOf = ({
  orderStatusSnapshot,
  order,
  updatedAt,
  requestedRefundAmountCents,
}: WorkerAfterSaleModel) =>
  [orderStatusSnapshot, order.status, updatedAt.getTime(), requestedRefundAmountCents].join();

export const workerAfterSaleChangeProvider = notifier(
  'workerAfterSaleChange',
  () => new WorkerAfterSaleChangeController(),
);
