import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { dateTimeText } from '#shared/format/dates.ts';
import { CorvaneOrderTimelineCard } from './corvane-order-timeline-card.tsx';

/** An order that was cancelled before anything happened has no timeline. */
export const shouldShowOrderFulfillmentTimeline = ({ status, afterSaleStatus }: FulfillmentOrderModel) =>
  status !== 'CANCELLED' || afterSaleStatus !== undefined;

/** When an order was placed, accepted and carried out, and until when the customer may complain. */
export function OrderFulfillmentTimelineCard({ order }: { order: FulfillmentOrderModel }) {
  const { amount, succeededRefundAmountCents, afterSaleApplyDeadlineAt } = order;
  const steps: [string, Date | undefined][] = [
    ['完成时间', order.completedAt],
    ['服务开始', order.serviceStartedAt],
    ['到达时间', order.arrivedAt],
    ['出发时间', order.departedAt],
    ['接单时间', order.acceptedAt],
    ['下单时间', order.createdAt],
  ];
  const isFullyRefunded = amount.totalCents > 0 && succeededRefundAmountCents >= amount.totalCents;
  return (
    <CorvaneOrderTimelineCard
      entries={steps.flatMap(([title, time]) => (time ? [{ title, time: dateTimeText(time) }] : []))}
      footerLabel="售后期限"
      footerValue={
        afterSaleApplyDeadlineAt && !isFullyRefunded ? dateTimeText(afterSaleApplyDeadlineAt) : undefined
      }
    />
  );
}
