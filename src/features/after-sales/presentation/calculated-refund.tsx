/*
 * Breaks a calculated refund down into rows and ends with the amount itself. Deductions are
 * derived here from the preview, while the order supplies its total and what was refunded before.
 * It keeps no state and offers no input, so it fits previews whose amount the customer can't edit.
 */
import type { CustomerOrderAfterSaleRefundPreviewModel } from '#api/customer-after-sales-models.ts';
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { yuanText } from '#shared/format/money.ts';
import { CorvaneOrderDetailRow } from '#shared/ui/orders/corvane-order-detail.tsx';
import { CorvaneInsetDivider } from '#shared/ui/surfaces/corvane-divider.tsx';
import { CorvanePriceText } from '#shared/ui/text/corvane-price-text.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import styles from './calculated-refund.module.css';

interface CalculatedRefundProps {
  order: FulfillmentOrderModel;
  preview: CustomerOrderAfterSaleRefundPreviewModel;
}

/** What the rules give back, where the amount can't be chosen, and how it comes about. */
export function CalculatedRefund({ order, preview }: CalculatedRefundProps) {
  // Gets a row only when above zero, so an order without earlier refunds doesn't show an empty
  // deduction.
  const { succeededRefundAmountCents } = order;
  // What could still be refunded for the service minus what the rules do refund. With 10000 cents
  // remaining and 8000 refunded, 2000 are kept and shown as the deduction.
  const keptServiceCents = preview.remainingServiceRefundableCents - preview.serviceRefundCents;
  const keptFareCents = preview.remainingFareRefundableCents - preview.fareRefundCents;
  // The total at the bottom is `refundAmountCents` as the preview gives it, not a sum of the rows
  // above. A change to a row therefore never alters the amount that is shown as the refund.
  return (
    <>
      <CorvaneOrderDetailRow label="订单总额" value={yuanText(order.amount.totalCents)} />
      <CorvaneOrderDetailRow label="违约扣款" value={`-${yuanText(keptServiceCents)}`} />
      <CorvaneOrderDetailRow label="出行费" value={`-${yuanText(keptFareCents)}`} />
      {succeededRefundAmountCents > 0 && (
        <CorvaneOrderDetailRow label="已退款" value={`-${yuanText(succeededRefundAmountCents)}`} />
      )}
      <CorvaneInsetDivider verticalPadding={8} />
      <div className={styles.total}>
        <CorvaneText>预计退款</CorvaneText>
        <CorvanePriceText
          amountCents={preview.refundAmountCents}
          trimTrailingZeros
          testId="afterSaleCalculatedRefund"
        />
      </div>
      <CorvaneText as="p" variant="secondary" className={styles.note}>
        {preview.cancellationFeeCents > 0
          ? '退款金额由系统按照下单时锁定的取消规则计算，不可修改。'
          : '退款金额由系统根据订单状态、售后原因和剩余可退额度试算，不可修改。'}
      </CorvaneText>
    </>
  );
}
