import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { family, identityOf, type Provider, provider } from '#runtime/providers/index.ts';
import {
  customerOrderCacheProvider,
  type OrderCache,
  workerOrderCacheProvider,
} from '../data/order-cache.ts';
import {
  customerOrderEventLookupProvider,
  type OrderEventLookup,
  workerOrderEventLookupProvider,
} from './order-event-lookup.ts';
import {
  customerOrderRealtimeProvider,
  type OrderRealtimeState,
  workerOrderRealtimeProvider,
} from './order-realtime-controller.ts';

interface OrderNews {
  readonly cache: Provider<OrderCache | undefined>;
  readonly realtime: Provider<OrderRealtimeState>;
  readonly lookup: Provider<OrderEventLookup>;
}

/** An order that a form was opened with, as it is now. The page beneath the form rests, and fetches nothing. */
const latestOrder = (name: string, news: OrderNews) =>
  family(
    (opened: FulfillmentOrderModel) =>
      provider(name, (ref) => {
        const cache = ref.watch(news.cache);
        if (!cache) return opened;
        ref.onDispose(
          cache.changes.listen(({ orderId }) => {
            if (orderId === opened.id) ref.invalidateSelf();
          }),
        );
        ref.listen(news.realtime, (update) => {
          if (!update.reconnected && update.change?.orderId !== opened.id) return;
          ref
            .read(news.lookup)
            .get(opened.id, update)
            .catch(() => undefined);
        });
        return cache.latest(opened);
      }),
    identityOf,
  );

export const latestCustomerOrderProvider = latestOrder('latestCustomerOrder', {
  cache: customerOrderCacheProvider,
  realtime: customerOrderRealtimeProvider,
  lookup: customerOrderEventLookupProvider,
});
export const latestWorkerOrderProvider = latestOrder('latestWorkerOrder', {
  cache: workerOrderCacheProvider,
  realtime: workerOrderRealtimeProvider,
  lookup: workerOrderEventLookupProvider,
});
