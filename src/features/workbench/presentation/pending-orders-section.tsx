/*
 * Shows the first three orders that wait for the technician, under a heading that counts all of
 * them, and lets each be dealt with on the spot. An open after-sale comes first, then accepting or
 * rejecting a new order; anything else leads to the order's page or the full list.
 * `attentionStatus` labels a row by a similar precedence. The after-sale lookup belongs to the
 * section, while accepting and rejecting belong to each row.
 */
import { displayAddress, type FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { workerOrderAfterSaleLookupProvider } from '#features/after-sales/providers.ts';
import { openWorkerAfterSaleDetail } from '#features/after-sales/routes.ts';
import { openWorkerOrderDetail } from '#features/order-pages/routes.ts';
import {
  buildOrderCardStatusTimer,
  useWorkerOrderDecision,
  type WorkerOrderDecision,
} from '#features/order-pages/views.ts';
import { workerOrderAfterSaleActionAvailable } from '#features/orders/domain/fulfilment-rules.ts';
import {
  acceptOrder,
  invalidateWorkerOrders,
  rejectOrder,
  workerOrderChanges,
} from '#features/orders/providers.ts';
import { lookupTable } from '#runtime/lookup-table.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { unbrokenAddress } from '#shared/format/addresses.ts';
import { monthDayTimeText } from '#shared/format/dates.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { CorvaneStatusText } from '#shared/ui/status/corvane-status-text.tsx';
import type { CorvaneStatusTone } from '#shared/ui/status/status-tone.ts';
import { CorvaneDividedRows } from '#shared/ui/surfaces/corvane-divided-rows.tsx';
import { CorvaneSectionTitle } from '#shared/ui/surfaces/corvane-section-heading.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneFacts } from '#shared/ui/text/corvane-facts.tsx';
import { CorvanePriceText } from '#shared/ui/text/corvane-price-text.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { requestToast } from '#shared/ui/toast/failure-toast.ts';
import styles from './pending-orders-section.module.css';

interface PendingOrdersSectionProps {
  /** The most urgent first: three of them are shown. */
  orders: readonly FulfillmentOrderModel[];
  onViewAll: () => void;
}

/** The orders that wait for the technician. */
export function PendingOrdersSection({ orders, onViewAll }: PendingOrdersSectionProps) {
  // Held here rather than in the rows, so that `isBusy` takes the handler from every row while one
  // lookup runs.
  const afterSale = useOpenAfterSale();
  const openAfterSale = (order: FulfillmentOrderModel) => void afterSale.run(order);
  return (
    <section className={styles.section}>
      <header className={styles.header}>
        <CorvaneSectionTitle title="待处理订单" />
        <span className={styles.count}>{orders.length}</span>
        <CorvaneButton
          type="text"
          size="small"
          label="查看全部"
          onPressed={onViewAll}
          className={styles.all}
        />
      </header>
      <CorvaneSurfaceCard radius={16}>
        <CorvaneDividedRows>
          {orders.slice(0, 3).map((order) => (
            <PendingOrderItem
              key={order.id}
              order={order}
              onViewAll={onViewAll}
              onAfterSale={afterSale.isBusy ? undefined : openAfterSale}
            />
          ))}
        </CorvaneDividedRows>
      </CorvaneSurfaceCard>
    </section>
  );
}

interface PendingOrderItemProps {
  order: FulfillmentOrderModel;
  onViewAll: () => void;
  /** Missing while one is being looked for. */
  onAfterSale: ((order: FulfillmentOrderModel) => void) | undefined;
}

function PendingOrderItem({ order, onViewAll, onAfterSale }: PendingOrderItemProps) {
  const route = useRoute();
  const { service, status } = order;
  const { label, tone } = attentionStatus(order);
  // Stays undefined while a lookup runs, which leaves both the row's ground and its after-sale
  // button without a handler.
  const openAfterSale = onAfterSale && (() => onAfterSale(order));
  // The change under way for this order, if there is one; its `command` tells accepting from
  // rejecting.
  const change = useValue(workerOrderChanges({ orderId: order.id }));
  // Once an order is accepted, the technician is taken to the full list.
  const decide = useWorkerOrderDecision(order.id, { acceptLabel: '确认接单', onAccepted: onViewAll });

  // Decides both the ground's handler and the button shown, so that pressing the row and pressing
  // its button lead to the same place.
  const hasAfterSale = workerOrderAfterSaleActionAvailable(order.afterSaleStatus);
  // An order whose service has ended, or can be ended, opens its own page; the others go to the
  // full list.
  const isInterrupted = order.canEndFulfillment || order.fulfillmentEndedAt !== undefined;
  const handle = isInterrupted ? () => void openWorkerOrderDetail(route, order) : onViewAll;
  // Both buttons lose their handler while either command runs or a decision is being made, but
  // only the one whose command runs shows loading. While accepting, 接单 spins and 拒绝 just can't be
  // pressed.
  const decisionButton = (choice: WorkerOrderDecision) => ({
    size: 'small' as const,
    loading: change !== undefined && change.command === (choice === 'accept' ? acceptOrder : rejectOrder),
    onPressed: change || decide.isBusy ? undefined : () => void decide.run(choice),
  });
  // The pressable ground is a sibling of the content and not its parent, so the buttons aren't
  // nested inside another pressable.
  return (
    <div className={styles.item}>
      <CorvanePressable
        className={styles.ground}
        semanticLabel={`${label}，${service.name}`}
        onPressed={hasAfterSale ? openAfterSale : handle}
      />
      <div className={styles.line}>
        <CorvaneStatusText text={label} tone={tone} />
        <span className={styles.timer}>
          {buildOrderCardStatusTimer(order, { showPaymentCountdown: false })}
        </span>
      </div>
      <div className={styles.line}>
        <CorvaneText variant="itemTitle" maxLines={1} className={styles.service}>
          {service.name}
        </CorvaneText>
        <CorvanePriceText amountCents={order.amount.totalCents} size="compact" trimTrailingZeros />
      </div>
      <CorvaneText as="div" variant="secondary">
        <CorvaneFacts
          text={`${monthDayTimeText(order.appointmentStartAt)} · ${service.durationMinutes * service.quantity}分钟`}
        />
      </CorvaneText>
      <CorvaneText as="div" variant="secondary" maxLines={2}>
        {unbrokenAddress(displayAddress(order.address))}
      </CorvaneText>
      <div className={styles.actions}>
        {hasAfterSale ? (
          <CorvaneButton
            size="small"
            label="处理售后"
            onPressed={openAfterSale}
            testId={`workerHomeAfterSale_${order.id}`}
          />
        ) : status === 'PENDING_WORKER_ACCEPTANCE' ? (
          <>
            <CorvaneButton {...decisionButton('reject')} type="outlined" destructive label="拒绝" />
            <CorvaneButton {...decisionButton('accept')} label="接单" />
          </>
        ) : (
          <CorvaneButton size="small" label="去处理" onPressed={handle} />
        )}
      </div>
    </div>
  );
}

/**
 * Used only when neither an after-sale nor the end of the service determines the label.
 */
const statuses = lookupTable<{ label: string; tone: CorvaneStatusTone }>({
  PENDING_WORKER_ACCEPTANCE: { label: '待接单', tone: 'warning' },
  ACCEPTED: { label: '待出发', tone: 'info' },
  EN_ROUTE: { label: '出发中', tone: 'info' },
  ARRIVED: { label: '待开始服务', tone: 'info' },
  IN_SERVICE: { label: '服务中', tone: 'info' },
});

/**
 * The order of the checks matters, as several can hold at once. A `COMPLETED` order that can be
 * ended and also has an after-sale to answer reads 售后待响应, not 待确认离场.
 */
function attentionStatus(order: FulfillmentOrderModel): { label: string; tone: CorvaneStatusTone } {
  const { status, afterSaleStatus } = order;
  if (afterSaleStatus === 'PREPARING') return { label: '联系客户中', tone: 'warning' };
  if (workerOrderAfterSaleActionAvailable(afterSaleStatus)) return { label: '售后待响应', tone: 'warning' };
  if (order.canEndFulfillment) return { label: '待确认离场', tone: 'warning' };
  // Has to come before the lookup by status: an `ARRIVED` order keeps that status after its
  // service was ended, and would read 待开始服务 instead of 待恢复履约 or 待确认完成.
  if (order.fulfillmentEndedAt) {
    return { label: order.canResumeFulfillment ? '待恢复履约' : '待确认完成', tone: 'info' };
  }
  // A status without an entry is shown as it came, in a neutral tone, so the row is never without
  // a label.
  return statuses[status] ?? { label: status, tone: 'neutral' };
}

/** One at a time for all orders: the first would open by itself once they are back from the second. */
function useOpenAfterSale() {
  const route = useRoute();
  const providers = useProviders();
  return useAction(async (order: FulfillmentOrderModel) => {
    // The row knows only the order's `afterSaleStatus`; the id that the detail page needs comes
    // from this lookup.
    const afterSale = await providers.read(workerOrderAfterSaleLookupProvider).current(order);
    // The record just found goes along with its id, and the result of opening is returned so that
    // it becomes part of the action.
    if (afterSale) return openWorkerAfterSaleDetail(route, afterSale.id, afterSale);
    // Finding none means that the order in the list is out of date, so the orders are invalidated
    // as well as the technician told; otherwise the row would go on offering an after-sale that is
    // no longer there.
    invalidateWorkerOrders(providers);
    return { notice: '该订单已无待处理售后' };
  }, requestToast());
}
