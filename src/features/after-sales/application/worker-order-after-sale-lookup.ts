import type { SignedIn } from '#api/deferred-endpoint.ts';
import { workerAfterSalesRepositoryProvider } from '#api/endpoints.ts';
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import type { WorkerAfterSalesApi } from '#api/worker-after-sales-api.ts';
import type { WorkerAfterSaleModel } from '#api/worker-after-sales-models.ts';
import { provider } from '#runtime/providers/index.ts';

/** Finds the after-sales of one order among all those of its technician. */
export class WorkerOrderAfterSaleLookup {
  readonly #afterSales: SignedIn<WorkerAfterSalesApi>;

  constructor(afterSales: SignedIn<WorkerAfterSalesApi>) {
    this.#afterSales = afterSales;
  }

  /** The one that the order's status speaks of. */
  async current(order: FulfillmentOrderModel): Promise<WorkerAfterSaleModel | undefined> {
    if (!order.afterSaleStatus) return undefined;
    for await (const afterSale of this.#matching(order, order.afterSaleStatus)) return afterSale;
  }

  /** All of them, the newest first. */
  async history(order: FulfillmentOrderModel): Promise<readonly WorkerAfterSaleModel[]> {
    const found: WorkerAfterSaleModel[] = [];
    for await (const afterSale of this.#matching(order)) found.push(afterSale);
    return found.sort((one, other) => other.createdAt.getTime() - one.createdAt.getTime());
  }

  /** The newest one, as it stands now. */
  async latestDetail(order: FulfillmentOrderModel): Promise<WorkerAfterSaleModel | undefined> {
    const [newest] = await this.history(order);
    return newest && this.#afterSales.get(newest.id);
  }

  async *#matching({ id, orderNo }: FulfillmentOrderModel, status?: string) {
    for (let page = 1; ; page++) {
      const query = { page, pageSize: 100, keyword: orderNo, status };
      const { items, pageSize, total } = await this.#afterSales.list(query);
      // The search by number also finds what only resembles it.
      yield* items.filter((item) => item.order.id === id && (!status || item.status === status));
      if (items.length === 0 || page * pageSize >= total) return;
    }
  }
}

export const workerOrderAfterSaleLookupProvider = provider(
  'workerOrderAfterSaleLookup',
  (ref) => new WorkerOrderAfterSaleLookup(ref.watch(workerAfterSalesRepositoryProvider)),
);

/** The after-sale of an order that waits for its technician's answer. */
export const pendingWorkerAfterSale = (afterSales: readonly WorkerAfterSaleModel[], orderId: string) =>
  afterSales.find(({ order, status }) => order.id === orderId && status === 'WAITING_WORKER');
