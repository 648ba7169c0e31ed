import { FulfillmentOrderModel } from '../fulfillment-order-models.ts';
import type { WireOf } from '../json/index.ts';

export const sampleOrderWire: WireOf<typeof FulfillmentOrderModel> = {
  id: 'order-1',
  orderNo: 'LX20270131001',
  status: 'IN_SERVICE',
  service: { name: '肩颈舒缓', durationMinutes: 60, amountCents: 19900 },
  worker: { workerNo: 'W001', displayName: '林安' },
  appointmentStartAt: '2027-01-31T01:30:00Z',
  appointmentEndAt: '2027-01-31T02:30:00Z',
  address: { region: ' 上海市静安区 ', contactPhone: '13800000000' },
  amount: { serviceCents: 19900, fareCents: 1200, totalCents: 21100 },
  createdAt: '2027-01-30T12:00:00Z',
};

/** An order in the middle of its service, as the backend sends it, but for these changes. */
export const sampleOrder = (changes: object = {}) =>
  FulfillmentOrderModel.fromJson({ ...sampleOrderWire, ...changes });
