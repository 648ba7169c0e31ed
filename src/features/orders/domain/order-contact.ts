import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import type { GeoPoint } from '#core/location/geo-point.ts';
import { afterSaleIsActive } from './fulfilment-rules.ts';

/** The phone number of a visit's contact is nobody's business once all is over, or before anybody has looked into it. */
export const orderContactPhoneVisible = ({ status, afterSaleStatus }: FulfillmentOrderModel) =>
  !['COMPLETED', 'CANCELLED'].includes(status) ||
  (afterSaleIsActive(afterSaleStatus) && afterSaleStatus !== 'SUBMITTED');

/** Where the technician is to go, as long as they are on their way or at the door. */
export function workerOrderDestination(order: FulfillmentOrderModel): GeoPoint | undefined {
  const { latitude, longitude } = order.address;
  if (order.fulfillmentEndedAt || !['ACCEPTED', 'EN_ROUTE', 'ARRIVED'].includes(order.status))
    return undefined;
  return latitude === undefined || longitude === undefined ? undefined : { latitude, longitude };
}

/** The number under which the technician can call the customer. Before the order is theirs they see a part of it only. */
export function workerOrderCustomerPhone(order: FulfillmentOrderModel): string | undefined {
  const isTheirs = ['ACCEPTED', 'EN_ROUTE', 'ARRIVED', 'IN_SERVICE', 'COMPLETED'].includes(order.status);
  const phone = order.address.contactPhone.trim();
  return isTheirs && orderContactPhoneVisible(order) && /^\+?[0-9]{7,20}$/.test(phone) ? phone : undefined;
}
