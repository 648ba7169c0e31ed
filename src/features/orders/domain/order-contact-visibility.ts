import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { afterSaleIsActive } from './fulfilment-rules.ts';

/** The phone number of a visit's contact is nobody's business once all is over, or before anybody has looked into it. */
export const orderContactPhoneVisible = ({ status, afterSaleStatus }: FulfillmentOrderModel) =>
  !['COMPLETED', 'CANCELLED'].includes(status) ||
  (afterSaleIsActive(afterSaleStatus) && afterSaleStatus !== 'SUBMITTED');
