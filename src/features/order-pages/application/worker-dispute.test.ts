/*
 * Checks what submitDispute makes of a failed request by looking at what the server holds
 * afterwards. Both stubbed repositories read the same afterSale variable, so reassigning it
 * changes the order and the list together. A matching after-sale counts as success, any other
 * leaves the outcome unclear.
 */
import { expect, test, vi } from 'vitest';
import { ApiException } from '#api/client/errors.ts';
import type { SignedIn } from '#api/deferred-endpoint.ts';
import { workerAfterSalesRepositoryProvider } from '#api/endpoints.ts';
import { sampleOrder } from '#api/testing/sample-order.ts';
import type { WorkerAfterSalesApi } from '#api/worker-after-sales-api.ts';
import { WorkerAfterSaleModel } from '#api/worker-after-sales-models.ts';
import {
  type WorkerOrderRepository,
  workerOrderRepositoryProvider,
} from '#features/orders/domain/worker-order-repository.ts';
import { Container, override, UnclearOutcome } from '#runtime/providers/index.ts';
import { submitDispute } from './worker-dispute.ts';

test('a visit that was broken off unnoticed counts, also where the customer has agreed and has their money', async () => {
  const refunded = WorkerAfterSaleModel.fromJson({
    id: 'sale-1',
    status: 'REFUNDED',
    initiatorType: 'WORKER',
    reasonText: '客户临时要出门',
    requestedRefundAmountCents: 5000,
    updatedAt: '2027-01-01T08:00:00Z',
    order: { id: 'order-1', status: 'CANCELLED' },
  });
  let afterSale = refunded;
  // Each attempt to send fails with this, so a result can only come from looking the after-sale
  // up.
  const failed = new ApiException(503, { code: 'BUSY', message: '系统繁忙', requestId: '' });
  const orders: Partial<WorkerOrderRepository> = {
    // Read at call time, so the order's status follows the current afterSale.
    get: async () => sampleOrder({ status: 'CANCELLED', afterSaleStatus: afterSale.status }),
    createServiceDispute: vi.fn().mockRejectedValue(failed),
    getServiceIncidentForOrder: async () => undefined,
  };
  const afterSales: Partial<SignedIn<WorkerAfterSalesApi>> = {
    list: async () => ({ items: [afterSale], page: 1, pageSize: 100, total: 1 }),
  };
  const app = new Container([
    override(workerOrderRepositoryProvider, orders as WorkerOrderRepository),
    override(workerAfterSalesRepositoryProvider, afterSales as SignedIn<WorkerAfterSalesApi>),
  ]);
  const dispute = { orderId: 'order-1', responsibility: 'CUSTOMER', reasonText: '客户临时要出门' } as const;
  // toBe asks for the very object from the list, not merely an equal one.
  expect(await submitDispute(app, dispute)).toBe(refunded);

  // The customer had asked for money before, or a second page has them waited for.
  const others = [{ initiatorType: 'CUSTOMER' }, { status: 'PREPARING', reasonCode: 'CUSTOMER_UNREACHABLE' }];
  // The first is refused for its initiator. The second keeps WORKER as initiator and is still
  // active, so only its reason code sets it apart.
  for (const other of others) {
    afterSale = { ...refunded, ...other };
    await expect(submitDispute(app, dispute)).rejects.toThrow(UnclearOutcome);
  }
});
