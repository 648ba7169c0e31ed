import type { CustomerOrderAfterSaleModel } from '#api/customer-after-sales-models.ts';
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { asyncProvider, family, type Providers } from '#runtime/providers/index.ts';
import { customerOrderShouldLoadAfterSales } from '../../domain/customer-after-sale-policy.ts';
import { customerOrderRepositoryProvider } from '../../domain/customer-order-repository.ts';
import { customerOrderEventLookupProvider } from '../order-event-lookup.ts';

/** An order with its after-sales, the newest first. `event` is the update that it is asked for. */
export async function orderWithAfterSales(providers: Providers, orderId: string, event?: object) {
  const order = event
    ? await providers.read(customerOrderEventLookupProvider).get(orderId, event)
    : await providers.read(customerOrderRepositoryProvider).get(orderId);
  if (!customerOrderShouldLoadAfterSales(order)) return { order, afterSales: [] };
  try {
    return { order, afterSales: await afterSalesOf(providers, order) };
  } catch (historyError) {
    return { order, afterSales: [], historyError };
  }
}

/** The newest after-sale of an order, if it has any. */
export async function latestAfterSaleOf(
  providers: Providers,
  order: FulfillmentOrderModel,
): Promise<CustomerOrderAfterSaleModel | undefined> {
  const [newest] = await afterSalesOf(providers, order);
  return newest && providers.read(customerOrderRepositoryProvider).getAfterSale(newest.id);
}

async function afterSalesOf(providers: Providers, { id, orderNo }: FulfillmentOrderModel) {
  const orders = providers.read(customerOrderRepositoryProvider);
  const found: CustomerOrderAfterSaleModel[] = [];
  for (let page = 1; ; page++) {
    const { items, pageSize, total } = await orders.listAfterSales(orderNo, { page, pageSize: 100 });
    // The search by number also finds what only resembles it.
    found.push(...items.filter(({ order }) => order.id === id));
    if (items.length === 0 || page * pageSize >= total) break;
  }
  return found.sort((one, other) => other.createdAt.getTime() - one.createdAt.getTime());
}

interface RefundQuestion {
  readonly orderId: string;
  readonly reasonCode?: string | undefined;
  /** What else the answer depends on: it is asked for again when the order moves on. */
  readonly orderStatus: string;
}

/** What an application would bring for one reason; nothing until one is chosen. */
export const customerRefundPreviewProvider = family(({ orderId, reasonCode }: RefundQuestion) =>
  asyncProvider(
    'customerRefundPreview',
    async (ref) =>
      reasonCode === undefined
        ? undefined
        : ref.watch(customerOrderRepositoryProvider).previewAfterSaleRefund(orderId, reasonCode),
    { retry: false },
  ),
);
