import type {
  CreateCustomerOrderAfterSaleRequest,
  CustomerOrderAfterSaleModel,
} from '#api/customer-after-sales-models.ts';
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { BusySet } from '#runtime/async/busy-set.ts';
import { asyncProvider, family, provider, type Ref } from '#runtime/providers/index.ts';
import { customerOrderShouldLoadAfterSales } from '../../domain/customer-after-sale-policy.ts';
import { customerOrderRepositoryProvider } from '../../domain/customer-order-repository.ts';
import { afterSaleIsActive } from '../../domain/fulfilment-rules.ts';
import { customerOrderEventLookupProvider } from '../order-event-lookup.ts';
import { customerOrderTabsProvider } from './customer-order-tabs.ts';

/**
 * Money back for the customer's orders. Each order takes one change at a time, from whichever screen: a second one does
 * nothing and returns nothing.
 */
export class CustomerOrderAfterSalesController {
  readonly #ref: Ref;
  readonly #changing = new BusySet<string>();

  constructor(ref: Ref) {
    this.#ref = ref;
  }

  /** An order with its after-sales, the newest first. `event` is the update that it is asked for. */
  async details(orderId: string, event?: object) {
    const order = event
      ? await this.#ref.read(customerOrderEventLookupProvider).get(orderId, event)
      : await this.#orders.get(orderId);
    if (!customerOrderShouldLoadAfterSales(order)) return { order, afterSales: [] };
    try {
      return { order, afterSales: await this.#afterSalesOf(order) };
    } catch (historyError) {
      return { order, afterSales: [], historyError };
    }
  }

  /** The newest after-sale of an order, if it has any. */
  async latest(order: FulfillmentOrderModel): Promise<CustomerOrderAfterSaleModel | undefined> {
    const [newest] = await this.#afterSalesOf(order);
    return newest && this.#orders.getAfterSale(newest.id);
  }

  /** Applies, or goes into the next round of `revisedId`. */
  submit(order: FulfillmentOrderModel, application: CreateCustomerOrderAfterSaleRequest, revisedId?: string) {
    return this.#change(order.id, () =>
      revisedId === undefined
        ? this.#apply(order, application)
        : this.#orders.resubmitAfterSale(revisedId, application),
    );
  }

  /** Cancels an order before the technician sets off. */
  refund(orderId: string) {
    return this.#change(orderId, () => this.#orders.requestRefund(orderId));
  }

  /** Answers a technician who wants to cancel. */
  respond({ id, order }: CustomerOrderAfterSaleModel, decision: 'AGREE' | 'REJECT') {
    return this.#change(order.id, () => this.#orders.respondToWorkerCancellation(id, decision));
  }

  withdraw({ id, order }: CustomerOrderAfterSaleModel) {
    return this.#change(order.id, () => this.#orders.withdrawAfterSale(id));
  }

  /** Calls in the platform. */
  intervene({ id, order }: CustomerOrderAfterSaleModel) {
    return this.#change(order.id, () => this.#orders.requestAfterSalePlatformIntervention(id));
  }

  get #orders() {
    return this.#ref.read(customerOrderRepositoryProvider);
  }

  async #apply(order: FulfillmentOrderModel, application: CreateCustomerOrderAfterSaleRequest) {
    try {
      return await this.#orders.createAfterSale(order.id, application);
    } catch (error) {
      // Perhaps it was taken, and only the answer got lost.
      const latest = await this.latest(order).catch(() => undefined);
      if (latest?.initiatorType === 'CUSTOMER' && afterSaleIsActive(latest.status)) return latest;
      throw error;
    }
  }

  #change<T>(orderId: string, call: () => Promise<T>): Promise<T | undefined> {
    return this.#changing.run(orderId, async () => {
      const result = await call();
      this.#ref.read(customerOrderTabsProvider).renewOrder(orderId);
      return result;
    });
  }

  async #afterSalesOf({ id, orderNo }: FulfillmentOrderModel) {
    const found: CustomerOrderAfterSaleModel[] = [];
    for (let page = 1; ; page++) {
      const { items, pageSize, total } = await this.#orders.listAfterSales(orderNo, { page, pageSize: 100 });
      // The search by number also finds what only resembles it.
      found.push(...items.filter(({ order }) => order.id === id));
      if (items.length === 0 || page * pageSize >= total) break;
    }
    return found.sort((one, other) => other.createdAt.getTime() - one.createdAt.getTime());
  }
}

export const customerOrderAfterSalesProvider = provider(
  'customerOrderAfterSales',
  (ref) => new CustomerOrderAfterSalesController(ref),
  // A change goes on when its screen has gone.
  { keep: 'untilSignOut' },
);

/** What an application would bring for one reason; nothing until one is chosen. */
export const customerRefundPreviewProvider = family(
  ({ orderId, reasonCode }: { readonly orderId: string; readonly reasonCode?: string | undefined }) =>
    asyncProvider(
      'customerRefundPreview',
      async (ref) =>
        reasonCode === undefined
          ? undefined
          : ref.watch(customerOrderRepositoryProvider).previewAfterSaleRefund(orderId, reasonCode),
      { retry: false },
    ),
);
