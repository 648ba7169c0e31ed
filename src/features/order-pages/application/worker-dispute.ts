import type { DisputeResponsibility } from '#api/worker-orders-api.ts';
import { isUnreachableFeeCase } from '#features/after-sales/domain/unreachable-fee-presentation.ts';
import { workerOrderAfterSaleLookupProvider } from '#features/after-sales/providers.ts';
import { afterSaleIsActive } from '#features/orders/domain/fulfilment-rules.ts';
import { workerOrderRepositoryProvider } from '#features/orders/domain/worker-order-repository.ts';
import { type AboutOrder, incidentChange, ordersOf } from '#features/orders/providers.ts';
import { asyncProvider, command, family } from '#runtime/providers/index.ts';

interface DisputeQuestion {
  readonly orderId: string;
  readonly responsibility: DisputeResponsibility;
}

/** What breaking off a visit would mean. A failure waits for the technician: it is asked for in a hurry. */
export const workerDisputePreviewProvider = family(({ orderId, responsibility }: DisputeQuestion) =>
  asyncProvider(
    'workerDisputePreview',
    (ref) => ref.watch(workerOrderRepositoryProvider).previewServiceDispute(orderId, responsibility),
    { retry: false },
  ),
);

interface Dispute extends AboutOrder {
  readonly responsibility: DisputeResponsibility;
  readonly reasonText: string;
}

/** Breaks a visit off. */
export const submitDispute = command('submitDispute', {
  ...incidentChange,
  send: (ref, { orderId, responsibility, reasonText }: Dispute) =>
    ordersOf(ref).createServiceDispute(orderId, responsibility, reasonText),
  async find(ref, { orderId }) {
    const order = await ordersOf(ref).get(orderId);
    const afterSale = await ref.read(workerOrderAfterSaleLookupProvider).current(order);
    // Waiting for a customer who can't be reached is an after-sale of the technician's, too.
    if (afterSale?.initiatorType !== 'WORKER' || isUnreachableFeeCase(afterSale)) return undefined;
    // The customer may have agreed already, and the money be back.
    return afterSaleIsActive(afterSale.status) || afterSale.status === 'REFUNDED' ? afterSale : undefined;
  },
  overtaken: '之前的取消申请已提交，这次填写的内容未提交',
});
