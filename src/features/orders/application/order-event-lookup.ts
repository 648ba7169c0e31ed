/*
 * Shares one request among all callers that ask for the same order because of the same update. The
 * promise is stored rather than the order, so callers that come during the request join it and
 * later ones get its result. Both roles use the same builder, each with its own repository.
 */
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { StateError } from '#core/errors/state-error.ts';
import { type Provider, provider } from '#runtime/providers/index.ts';
import { customerOrderRepositoryProvider } from '../domain/customer-order-repository.ts';
import { workerOrderRepositoryProvider } from '../domain/worker-order-repository.ts';

/** Fetches the order that an update is about: once, however many lists and pages ask for it, and whenever they are seen. */
export class OrderEventLookup {
  readonly #fetch: (orderId: string) => Promise<FulfillmentOrderModel>;
  /**
   * Keyed by the identity of the update object: a second update about the same order is fetched
   * afresh, and entries can be collected once nothing else holds the update.
   */
  readonly #fetched = new WeakMap<object, Map<string, Promise<FulfillmentOrderModel>>>();

  constructor(fetch: (orderId: string) => Promise<FulfillmentOrderModel>) {
    this.#fetch = fetch;
  }

  /** `event` is the state that brought the update. */
  get(orderId: string, event: object): Promise<FulfillmentOrderModel> {
    const ofEvent = this.#fetched.get(event) ?? new Map<string, Promise<FulfillmentOrderModel>>();
    this.#fetched.set(event, ofEvent);
    const fetched = ofEvent.get(orderId);
    if (fetched) return fetched;
    const order = this.#fetchChecked(orderId);
    ofEvent.set(orderId, order);
    // A failed request, or an answer with another id, is forgotten so that the next caller tries
    // again. Whoever already holds the promise still gets the rejection.
    order.catch(() => ofEvent.delete(orderId));
    return order;
  }

  async #fetchChecked(orderId: string) {
    const order = await this.#fetch(orderId);
    if (order.id !== orderId) throw new StateError('订单响应不匹配');
    return order;
  }
}

const eventLookup = (
  name: string,
  repository: Provider<{ get(orderId: string): Promise<FulfillmentOrderModel> }>,
) =>
  provider(
    name,
    (ref) => {
      const orders = ref.watch(repository);
      return new OrderEventLookup((orderId) => orders.get(orderId));
    },
    { keep: 'untilSignOut' },
  );

export const customerOrderEventLookupProvider = eventLookup(
  'customerOrderEventLookup',
  customerOrderRepositoryProvider,
);
export const workerOrderEventLookupProvider = eventLookup(
  'workerOrderEventLookup',
  workerOrderRepositoryProvider,
);
