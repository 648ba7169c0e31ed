import { displayAddress, type FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { monthDayTimeText } from '#shared/format/dates.ts';
import type { StatusPresentation } from '#shared/ui/status/status-tone.ts';

/** What was ordered, for when and where, as the cards of both roles show it. */
export const orderCardVisit = ({ service, address, appointmentStartAt }: FulfillmentOrderModel) => ({
  serviceName: service.name,
  serviceImageUrl: service.coverImageUrl,
  quantity: service.quantity,
  appointmentText: `${monthDayTimeText(appointmentStartAt)} · ${service.quantity * service.durationMinutes}分钟`,
  addressText: displayAddress(address),
});

/** How the after-sale of an order stands, in the words of one role. */
export function orderCardAfterSale(
  { afterSaleStatus, succeededRefundAmountCents }: FulfillmentOrderModel,
  statusOf: (status: string) => StatusPresentation & { readonly summary: string },
) {
  if (!afterSaleStatus) return undefined;
  const { icon, tone, summary } = statusOf(afterSaleStatus);
  const hasRefund = afterSaleStatus === 'REFUNDED' && succeededRefundAmountCents > 0;
  return { icon, tone, label: summary, amountCents: hasRefund ? succeededRefundAmountCents : undefined };
}
