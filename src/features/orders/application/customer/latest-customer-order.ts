/*
 * Gives a form the newest known copy of the order it was opened with, and fetches the order again
 * when news of it arrives, so that the cache can change and this provider recompute.
 */
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { family, identityOf, provider } from '#runtime/providers/index.ts';
import { customerOrderCacheProvider } from '../../data/order-cache.ts';
import { customerOrderEventLookupProvider } from '../order-event-lookup.ts';
import { customerOrderRealtimeProvider } from '../order-realtime-controller.ts';

/** An order that a form was opened with, as it is now. The page beneath the form rests, and fetches nothing. */
export const latestCustomerOrderProvider = family(
  (opened: FulfillmentOrderModel) =>
    provider('latestCustomerOrder', (ref) => {
      const cache = ref.watch(customerOrderCacheProvider);
      // Without a cache there is nothing to follow, and the opened copy stays.
      if (!cache) return opened;
      ref.onDispose(
        cache.changes.listen(({ orderId }) => {
          if (orderId === opened.id) ref.invalidateSelf();
        }),
      );
      ref.listen(customerOrderRealtimeProvider, (update) => {
        // After a reconnection changes may have been missed, so the order is fetched whatever the
        // update names.
        if (!update.reconnected && update.change?.orderId !== opened.id) return;
        ref
          .read(customerOrderEventLookupProvider)
          .get(opened.id, update)
          .catch(() => undefined);
      });
      return cache.latest(opened);
    }),
  identityOf,
);
