import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';

/** Tells which copy of an order is the newer one. An order without a whole number has none. */
export function orderRevision({ syncRevision }: FulfillmentOrderModel): bigint | undefined {
  const digits = syncRevision?.trim() ?? '';
  return /^[+-]?\d+$/.test(digits) ? BigInt(digits) : undefined;
}
