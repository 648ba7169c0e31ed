import { CustomerOrderAfterSaleModel } from '../customer-after-sales-models.ts';
import type { WireOf } from '../json/index.ts';
import { sampleOrderWire } from './sample-order.ts';

export const sampleAfterSaleWire: WireOf<typeof CustomerOrderAfterSaleModel> = {
  id: 'after-sale-1',
  status: 'WAITING_WORKER',
  reasonCode: 'OTHER',
  requestedRefundAmountCents: 7000,
  paidTotalCentsSnapshot: 10000,
  createdAt: '2027-01-31T03:00:00Z',
  order: sampleOrderWire,
};

/** A customer wants ¥70 of ¥100 back: as the backend sends it, but for these changes. */
export const sampleAfterSale = (changes: object = {}) =>
  CustomerOrderAfterSaleModel.fromJson({ ...sampleAfterSaleWire, ...changes });
