export { customerOrderDetailSource } from './application/customer-order-detail.ts';
export { customerRefundEntryProvider, customerRefundTarget } from './application/customer-refund-entry.ts';
