/*
 * Builds, for the customer's and the technician's orders alike, a provider that follows one order
 * for a form: news triggers a lookup, a change in the cache triggers a recomputation, and the
 * result is the cache's latest copy.
 */
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { family, identityOf, provider } from '#runtime/providers/index.ts';
import { customerOrders, type OrderSource, workerOrders } from './order-list-controller.ts';

/** An order that a form was opened with, as it is now. The page beneath the form rests, and fetches nothing. */
const latestOrder = (name: string, source: OrderSource) =>
  family(
    (opened: FulfillmentOrderModel) =>
      provider(name, (ref) => {
        const cache = ref.watch(source.cache);
        if (!cache) return opened;
        ref.onDispose(
          cache.changes.listen(({ orderId }) => {
            if (orderId === opened.id) ref.invalidateSelf();
          }),
        );
        // The fetched order isn't used here: it is the cache's change that brings it to the form,
        // and a failed fetch keeps the copy shown.
        ref.listen(source.realtime, (update) => {
          if (!update.reconnected && update.change?.orderId !== opened.id) return;
          ref
            .read(source.lookup)
            .get(opened.id, update)
            .catch(() => undefined);
        });
        return cache.latest(opened);
      }),
    identityOf,
  );

export const latestCustomerOrderProvider = latestOrder('latestCustomerOrder', customerOrders);
export const latestWorkerOrderProvider = latestOrder('latestWorkerOrder', workerOrders);
