import { useState } from 'react';
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { OrderDetailController, type OrderDetailSource } from '#features/orders/providers.ts';
import { notifier, useProviders, useValue } from '#runtime/providers/index.ts';

/** What the page of an order shows, from the copy that it was opened with. */
export function useOrderDetail<AfterSale>(
  source: OrderDetailSource<AfterSale>,
  opened: FulfillmentOrderModel,
) {
  const providers = useProviders();
  const [provider] = useState(() => {
    const cache = providers.read(source.cache);
    return notifier('orderDetail', () => new OrderDetailController(source, opened, cache));
  });
  return { detail: useValue(provider), reload: () => providers.notifier(provider).reload() };
}
