/*
 * Puts together a technician's page for one order. The order handed in starts the detail source,
 * and everything shown afterwards comes from the detail that the source returns: the order, its
 * after-sales, the loading flag and the error. One actions object is created here and given to the
 * bottom bar, so the bar and the page share the same running state. Depending on the order, the
 * page shows either refund amounts or income, never both.
 */
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { workerOrderHasUnreachableProcessing } from '#features/orders/domain/fulfilment-rules.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneRefresh } from '#shared/ui/lists/corvane-refresh.tsx';
import styles from '#shared/ui/orders/order-page.module.css';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { workerOrderDetailSource } from '../../application/worker-order-detail.ts';
import { InaccessibleOrderPage } from '../inaccessible-order-page.tsx';
import { OrderErrorNotice } from '../order-error-notice.tsx';
import {
  OrderFulfillmentTimelineCard,
  shouldShowOrderFulfillmentTimeline,
} from '../order-fulfillment-timeline-card.tsx';
import { useOrderChat } from '../use-order-chat.ts';
import { useOrderDetail } from '../use-order-detail.ts';
import { useWorkerOrderActions } from './use-worker-order-actions.ts';
import { useWorkerOrderNavigation } from './use-worker-order-navigation.ts';
import { WorkerAfterSaleHistoryCard } from './worker-after-sale-history-card.tsx';
import { WorkerCustomerCard } from './worker-customer-card.tsx';
import { WorkerOrderActions } from './worker-order-actions.tsx';
import { WorkerOrderAfterSaleAmountsCard } from './worker-order-after-sale-amounts-card.tsx';
import { workerOrderFailureText } from './worker-order-failure.ts';
import { WorkerOrderIncomeCard } from './worker-order-income-card.tsx';
import { WorkerOrderInformationCard } from './worker-order-information-card.tsx';
import { WorkerOrderStatusCard } from './worker-order-status-card.tsx';

interface WorkerOrderDetailPageProps {
  order: FulfillmentOrderModel;
  /**
   * When absent, accepting neither closes this page through closeAccepted nor informs a caller.
   */
  onAccepted?: (() => void) | undefined;
}

/** One order of a technician: how it stands, whom it is for and what it brings, with the one next step. */
export function WorkerOrderDetailPage({ order: opened, onAccepted }: WorkerOrderDetailPageProps) {
  // The prop is renamed to opened so that the cards below can't use it by mistake for the order of
  // the detail, which may be newer after a reload.
  const { detail, reload } = useOrderDetail(workerOrderDetailSource, opened);
  const { order, afterSales, loading, error } = detail;
  const route = useRoute();
  const navigate = useWorkerOrderNavigation(order);
  const chat = useOrderChat(order.customer?.id);
  // Decided by the order's status and not by displayStatus. An order that is ARRIVED while it
  // displays REFUNDING keeps its chat.
  const openChat = chatStatuses.includes(order.status) ? chat : undefined;
  const closeAccepted = () => {
    // The message appears if close reports that the page really closed. The caller is informed
    // either way, because the order has been accepted even when the page stays.
    if (route.close()) CorvaneToast.success('接单成功');
    onAccepted?.();
  };
  // Passes undefined when nobody listens, instead of a closeAccepted that would still close the
  // page.
  const actions = useWorkerOrderActions(order, onAccepted && closeAccepted);

  // Has to stay below the hooks: React needs the same hooks in the same order on each render, and
  // inaccessible can change between renders.
  if (detail.inaccessible) return <InaccessibleOrderPage />;
  const newest = afterSales[0];
  // The first after-sale counts as current if its status equals the one on the order. If the order
  // already says REFUNDING and the entry has another status, current is undefined: the status card
  // uses the order's own words, and the amounts card falls back to the service incident.
  const current = newest?.status === order.afterSaleStatus ? newest : undefined;
  // An error adds a notice above the cards and doesn't replace them, so the order at hand stays
  // readable while the technician retries. An order about a refund gets the amounts card even if
  // workerIncome is present; otherwise the income card appears if there is an income.
  return (
    <CorvanePage
      appBar={<CorvaneAppBar title="订单详情" />}
      scrollsInside
      bottomBar={<WorkerOrderActions order={order} afterSales={afterSales} actions={actions} />}
    >
      <CorvaneRefresh onRefresh={reload} className={styles.sections}>
        {error !== undefined && (
          <OrderErrorNotice
            message={workerOrderFailureText(error, '订单详情加载失败，请稍后重试')}
            onRetry={() => void reload()}
          />
        )}
        <WorkerOrderStatusCard order={order} currentAfterSale={current} busy={loading} />
        {isAboutRefund(order) ? (
          <WorkerOrderAfterSaleAmountsCard orderId={order.id} afterSale={current} />
        ) : (
          order.workerIncome && <WorkerOrderIncomeCard income={order.workerIncome} />
        )}
        <WorkerCustomerCard order={order} onChat={openChat} />
        <WorkerOrderInformationCard order={order} onNavigate={navigate} />
        {shouldShowOrderFulfillmentTimeline(order) && (
          <CorvaneSurfaceCard>
            <OrderFulfillmentTimelineCard order={order} />
          </CorvaneSurfaceCard>
        )}
        {afterSales.length > 0 && <WorkerAfterSaleHistoryCard afterSales={afterSales} />}
      </CorvaneRefresh>
    </CorvanePage>
  );
}

/**
 * Leaves out an order that still waits for acceptance and a cancelled one, so neither offers a
 * chat on this page.
 */
const chatStatuses = ['ACCEPTED', 'EN_ROUTE', 'ARRIVED', 'IN_SERVICE', 'COMPLETED'];

/** The income isn't known while somebody wants money back. */
const isAboutRefund = (order: FulfillmentOrderModel) =>
  workerOrderHasUnreachableProcessing(order) ||
  ['AFTER_SALE_PROCESSING', 'REFUNDING', 'REFUND_FAILED'].includes(order.displayStatus);
