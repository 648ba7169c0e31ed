/*
 * Holds the state of one opened after-sale and carries out the customer's steps on it. Loads come
 * from the repository, started by `reload`, by realtime news of the order or when listeners
 * resume. The customer's steps share one path that checks the item in the state, sends the change
 * and puts the answer into the state. Both paths need the order cache to have the same scope as at
 * the opening, and an answer cancels a load that is still on its way.
 */
import type { CustomerOrderAfterSaleModel } from '#api/customer-after-sales-models.ts';
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { StateError } from '#core/errors/state-error.ts';
import { customerOrderRepositoryProvider } from '#features/orders/domain/customer-order-repository.ts';
import {
  type AboutAfterSale,
  answerCancellation,
  callInPlatform,
  customerOrderCacheProvider,
  customerOrderRealtimeProvider,
  type OrderRealtimeState,
  withdrawAfterSale,
} from '#features/orders/providers.ts';
import { CoalescedRuns } from '#runtime/async/coalesced-runs.ts';
import { LatestOnly } from '#runtime/async/latest-only.ts';
import { Notifier } from '#runtime/providers/index.ts';

interface CustomerAfterSaleDetailState {
  readonly item?: CustomerOrderAfterSaleModel | undefined;
  readonly error?: unknown;
  readonly loading: boolean;
  /** How often the money has arrived while somebody looked on. */
  readonly refundsCompleted: number;
}

interface OpenedAfterSale {
  readonly id: string;
  /** What is known of it already. */
  readonly initial?: CustomerOrderAfterSaleModel | undefined;
  /** Whose orders they were when the page opened. */
  readonly scope: string | undefined;
}

/** What the page of one after-sale shows, and what the customer can do about it. */
export class CustomerAfterSaleDetailController extends Notifier<CustomerAfterSaleDetailState> {
  readonly #opened: OpenedAfterSale;
  readonly #reloads = new CoalescedRuns();
  /** An answer to the customer's own step overtakes a load. */
  readonly #latest = new LatestOnly();

  constructor(opened: OpenedAfterSale) {
    super();
    this.#opened = opened;
  }

  override build(): CustomerAfterSaleDetailState {
    const { ref } = this;
    // The scope alone is selected, so other changes of the cache don't build anew. With another
    // scope the state has no item and nothing is listened to, so an after-sale doesn't stay on
    // show among somebody else's orders.
    if (ref.watch(customerOrderCacheProvider, (cache) => cache?.scope) !== this.#opened.scope) {
      return { error: new StateError('该售后记录已不可访问'), loading: false, refundsCompleted: 0 };
    }
    ref.listen(customerOrderRealtimeProvider, (update) => {
      if (!ref.paused && this.#concerns(update)) void this.reload();
    });
    ref.onListeners((event) => event === 'resumed' && void this.reload());
    // A rebuild keeps the item already loaded and falls back to what the page was opened with, but
    // counts refunds from zero again.
    return { item: this.state?.item ?? this.#opened.initial, loading: true, refundsCompleted: 0 };
  }

  /** Failures are part of the state. */
  reload(): Promise<void> {
    return this.#reloads.run(() => this.#load());
  }

  /** `shown` is what the customer had before their eyes: they agree to nothing else. */
  respond(shown: CustomerOrderAfterSaleModel, decision: 'AGREE' | 'REJECT') {
    return this.#act(
      (item) => item.canRespondWorkerCancellation && (decision === 'REJECT' || hasSameDeduction(item, shown)),
      (about) => answerCancellation(this.ref, { ...about, decision }),
    );
  }

  withdraw() {
    return this.#act(
      ({ canWithdraw }) => canWithdraw,
      (about) => withdrawAfterSale(this.ref, about),
    );
  }

  /** Calls in the platform. */
  intervene() {
    return this.#act(
      ({ canRequestPlatformIntervention }) => canRequestPlatformIntervention,
      (about) => callInPlatform(this.ref, about),
    );
  }

  /** The order that the form for another round needs; nothing if there can't be one any more. */
  async originalForResubmission(): Promise<FulfillmentOrderModel | undefined> {
    const { ref } = this;
    const { item } = this.state;
    if (!item?.canResubmitNegotiation) return undefined;
    const order = await ref.read(customerOrderRepositoryProvider).get(item.order.id);
    // Loading the order took time, so the right to resubmit is checked again on the state as it is
    // now.
    return ref.alive && this.state.item?.canResubmitNegotiation ? order : undefined;
  }

  get #isClosed() {
    return this.ref.read(customerOrderCacheProvider)?.scope !== this.#opened.scope;
  }

  #concerns({ reconnected, change }: OrderRealtimeState) {
    if (reconnected) return true;
    if (!change || !['AFTER_SALE', 'REFUND', 'STATUS'].includes(change.changeType)) return false;
    const orderId = this.state.item?.order.id;
    // While no item is known there is no order to compare with, so a fitting change of any order
    // leads to a reload.
    return orderId === undefined || orderId === change.orderId;
  }

  async #load() {
    const { ref } = this;
    if (this.#isClosed) return;
    const isLatest = this.#latest.begin();
    this.update({ error: undefined, loading: true });
    try {
      const item = await ref.read(customerOrderRepositoryProvider).getAfterSale(this.#opened.id);
      if (ref.alive && isLatest()) this.#show(item);
    } catch (error) {
      if (ref.alive && isLatest()) this.update({ error });
    }
    if (ref.alive) this.update({ loading: false });
  }

  #show(item: CustomerOrderAfterSaleModel) {
    const { item: before, refundsCompleted } = this.state;
    // Counts a step that a load has seen: from REFUNDING to REFUNDED the count goes from 0 to 1,
    // and a further load of REFUNDED leaves it at 1. If the first item known is already REFUNDED,
    // it stays at 0.
    const hasArrived = before !== undefined && before.status !== 'REFUNDED' && item.status === 'REFUNDED';
    this.update({ item, error: undefined, refundsCompleted: refundsCompleted + (hasArrived ? 1 : 0) });
  }

  async #act(
    isPossible: (item: CustomerOrderAfterSaleModel) => boolean,
    change: (about: AboutAfterSale) => Promise<CustomerOrderAfterSaleModel>,
  ): Promise<CustomerOrderAfterSaleModel> {
    const { ref } = this;
    const { item } = this.state;
    // Checked on the item in the state, not on one the page passes in, so a button that is out of
    // date ends here before anything is sent.
    if (!item || this.#isClosed || !isPossible(item)) {
      throw new StateError('售后状态已更新，请按最新状态操作');
    }
    try {
      const result = await change({ afterSaleId: item.id, orderId: item.order.id });
      if (ref.alive) {
        // A load begun before the change may still bring the older item, which would replace this
        // answer.
        this.#latest.cancel();
        this.update({ item: result, error: undefined });
      }
      return result;
    } catch (error) {
      // A failed change may mean that the item is outdated, so it is loaded again in the
      // background while the caller gets the original error.
      if (ref.alive) void this.reload();
      throw error;
    }
  }
}

function hasSameDeduction(item: CustomerOrderAfterSaleModel, shown: CustomerOrderAfterSaleModel) {
  const amounts = ({ customerDeduction, requestedRefundAmountCents }: CustomerOrderAfterSaleModel) =>
    customerDeduction &&
    [
      customerDeduction.serviceCents,
      customerDeduction.fareCents,
      customerDeduction.refundCents ?? requestedRefundAmountCents,
    ].join();
  // With 1000 for service, 500 for fare, no refund amount and 3500 requested, the text compared is
  // "1000,500,3500". An undefined deduction on the current item matches nothing, not even another
  // undefined one.
  return amounts(item) !== undefined && amounts(item) === amounts(shown);
}
