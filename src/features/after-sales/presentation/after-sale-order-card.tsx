/*
 * Shows the order behind an after-sale: the service with its picture and quantity, the technician,
 * the duration and the money. Everything comes from the order itself, so the card knows nothing of
 * the after-sale's state or of the refund asked for in it.
 */
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { CorvaneCachedImage } from '#shared/ui/images/corvane-cached-image.tsx';
import { CorvaneOrderDetailGroup, CorvaneOrderMoneyRow } from '#shared/ui/orders/corvane-order-detail.tsx';
import { CorvaneInsetDivider } from '#shared/ui/surfaces/corvane-divider.tsx';
import { CorvaneFacts } from '#shared/ui/text/corvane-facts.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import styles from './after-sale-order-card.module.css';

/** The order that an after-sale is about, and what was paid for it. */
export function AfterSaleOrderCard({ order }: { order: FulfillmentOrderModel }) {
  // The amount paid is shown in any case. What was already refunded gets a row only above zero.
  // The split into service and fare appears only while the order's status is EN_ROUTE; in any
  // other status the total stands alone.
  const { service, worker, amount, succeededRefundAmountCents, status } = order;
  return (
    <CorvaneOrderDetailGroup title="订单信息">
      <div className={styles.service}>
        <CorvaneCachedImage url={service.coverImageUrl} width={64} height={64} borderRadius={8} />
        <div className={styles.texts}>
          <CorvaneText as="div" variant="itemTitle">
            {service.name} ×{service.quantity}
          </CorvaneText>
          <CorvaneText as="div" variant="secondary">
            <CorvaneFacts text={`${worker.displayName} · ${service.durationMinutes}分钟`} />
          </CorvaneText>
        </div>
      </div>
      <CorvaneInsetDivider verticalPadding={8} />
      <CorvaneOrderMoneyRow label="实付金额" amountCents={amount.totalCents} />
      {succeededRefundAmountCents > 0 && (
        <CorvaneOrderMoneyRow label="已退款" amountCents={succeededRefundAmountCents} />
      )}
      {status === 'EN_ROUTE' && (
        <>
          <CorvaneOrderMoneyRow label="服务费" amountCents={amount.serviceCents} />
          <CorvaneOrderMoneyRow label="出行费" amountCents={amount.fareCents} />
        </>
      )}
    </CorvaneOrderDetailGroup>
  );
}
