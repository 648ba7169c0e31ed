import { ApiException } from '#api/client/errors.ts';
import type { CreateCustomerOrderRequest, CustomerOrderCheckoutModel } from '#api/customer-orders-models.ts';
import { customerOrderRepositoryProvider } from '#features/orders/providers.ts';
import { command, type Effect } from '#runtime/providers/index.ts';
import { hasUnpaidOrder } from '../domain/customer-booking-draft.ts';

interface Booking {
  readonly request: CreateCustomerOrderRequest;
  /** What makes it another booking: a new quote and another way to pay don't. */
  readonly key: string;
}

/** A refusal that came when there was an order already: trying again leads to the same one. */
export class OrderMayExist extends Error {
  readonly effect: Effect = 'unknown';
}

/**
 * Makes an order of a booking. The backend makes one for each request id and answers a repetition with the same one, so
 * that neither a lost answer nor a killed app can lead to a second order.
 */
export const placeOrder = command('placeOrder', {
  async send(ref, { request }: Booking, clientRequestId): Promise<CustomerOrderCheckoutModel> {
    try {
      return await ref.read(customerOrderRepositoryProvider).create({ ...request, clientRequestId });
    } catch (error) {
      const mayExist = error instanceof ApiException && hasUnpaidOrder(error);
      throw mayExist ? new OrderMayExist(error.message, { cause: error }) : error;
    }
  },
  find: 'again',
  tellsElsewhere: false,
  by: ({ key }: Booking) => key,
  wish: ({ key }) => key,
  newRequestId: ({ request }) => request.clientRequestId,
  lasting: 'forADay',
});

/** The prefix names this way to number requests, not a phone. */
export function newClientRequestId() {
  const microseconds = Math.round((performance.timeOrigin + performance.now()) * 1000);
  const [random = 0] = crypto.getRandomValues(new Uint32Array(1));
  return `ios_${microseconds}_${(random % (2 ** 31 - 1)).toString(16)}`;
}
