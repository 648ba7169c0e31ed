/*
 * Turns an after-sale's reason code into words from one table for both sides. They differ for a
 * code without an entry: the customer's label falls back to the code itself, the technician's to a
 * general word for an after-sale request.
 */
import { lookupTable } from '#runtime/lookup-table.ts';

const reasons = lookupTable({
  CUSTOMER_UNREACHABLE: '客户失联',
  CUSTOMER_PERSONAL_REASON: '客人原因',
  SERVICE_DISSATISFIED: '服务不满意',
  WORKER_CAUSED_CANCELLATION: '技师原因',
  WORKER_NO_SHOW: '技师未到达',
  INSUFFICIENT_DURATION: '服务时长不足',
  EXTRA_FEE_DISPUTE: '额外收费争议',
  OTHER: '其他问题',
});

export const customerAfterSaleReasonLabel = (reasonCode: string) => reasons[reasonCode] ?? reasonCode;

export const workerAfterSaleReasonLabel = (reasonCode: string) => reasons[reasonCode] ?? '售后申请';
