import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';

const afterSaleNeedsContact = [
  'PREPARING',
  'UNDER_REVIEW',
  'WAITING_CUSTOMER',
  'CUSTOMER_REJECTED',
  'WAITING_WORKER',
  'WORKER_REJECTED',
  'APPROVED',
  'REFUNDING',
  'REFUND_FAILED',
];

/** The phone number of a visit's contact is nobody's business once all is over. */
export const orderContactPhoneVisible = ({ status, afterSaleStatus = '' }: FulfillmentOrderModel) =>
  !['COMPLETED', 'CANCELLED'].includes(status) || afterSaleNeedsContact.includes(afterSaleStatus);
