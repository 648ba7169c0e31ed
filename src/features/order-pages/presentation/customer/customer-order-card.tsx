/*
 * Turns one order into a card for the customer's lists, with shortcuts that depend on the state of
 * the order. Status, amount and visit are formatted by shared helpers, while the hooks here supply
 * the handlers for chat, payment, the technician's page and the after-sale. Payment and after-sale
 * lookup share a busy check that takes the handlers from the buttons while either is running.
 * Opening the order or the technician stays possible meanwhile. The after-sale record is looked up
 * when its button is pressed, since the order carries just the status.
 */
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { customerAfterSaleStatus } from '#features/after-sales/domain/customer-after-sale-format.ts';
import { openCustomerAfterSaleDetail } from '#features/after-sales/routes.ts';
import { useUnpaidOrder } from '#features/booking/views.ts';
import { reviewsEnabledProvider } from '#features/client-features/providers.ts';
import { afterSaleIsActive } from '#features/orders/domain/fulfilment-rules.ts';
import { customerOrderStatus, orderAmountLabel } from '#features/orders/domain/order-status.ts';
import { customerOrderAddressProvider, latestAfterSaleOf } from '#features/orders/providers.ts';
import { homeServiceLocationAt } from '#features/service-location/domain/home-service-location.ts';
import { openWorkerDetail } from '#features/workers/routes.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { CorvaneOrderCard } from '#shared/ui/orders/corvane-order-card.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { requestToast } from '#shared/ui/toast/failure-toast.ts';
import { openCustomerOrderDetail, openCustomerOrderReview } from '../../routes.ts';
import { orderCardAfterSale, orderCardVisit } from '../order-card-contents.ts';
import { buildOrderCardStatusTimer } from '../order-status-timers.tsx';
import { useOrderChat } from '../use-order-chat.ts';
import { CustomerWorkerLiveLocationMap } from './customer-worker-live-location-map.tsx';

interface CustomerOrderCardProps {
  order: FulfillmentOrderModel;
  /** Adds the state of the after-sale. */
  showsAfterSale?: boolean;
}

const showFailure = requestToast('订单加载失败，请稍后重试');

/** One order in the customer's lists, with what can be done at once. */
export function CustomerOrderCard({ order, showsAfterSale = false }: CustomerOrderCardProps) {
  const route = useRoute();
  const { worker, status, displayStatus, afterSaleStatus, amount } = order;
  const { label, tone } = customerOrderStatus(order);
  const isUnpaid = status === 'PENDING_PAYMENT';
  // useValue comes first in the chain on purpose: behind a condition that can be false it would be
  // skipped on some renders, which breaks React's rule on hook order.
  const canReview = useValue(reviewsEnabledProvider) && status === 'COMPLETED' && !order.reviewedAt;
  const chat = useOrderChat(worker.id);
  // The hook above runs in any case and its result is dropped here for final orders. The decision
  // goes by displayStatus, so a CANCELLED order whose refund failed keeps the chat.
  const openChat = isFinal(displayStatus) ? undefined : chat;
  const openWorker = useOpenWorker(worker.workerNo);
  const unpaid = useUnpaidOrder(order);
  const afterSale = useOpenAfterSale(order);

  const openDetail = () => void openCustomerOrderDetail(route, order);
  const review = () => void openCustomerOrderReview(route, order);
  const isBusy = unpaid.isBusy || afterSale.isBusy;
  // An undefined handler blocks a second press while a payment, cancellation or after-sale lookup
  // is under way.
  const whenIdle = (action: () => void) => (isBusy ? undefined : action);
  // Without a summary the tap handler for it is left out too, since the prop below is built as
  // summary && handler.
  const summary = showsAfterSale ? orderCardAfterSale(order, customerAfterSaleStatus) : undefined;
  return (
    <CorvaneOrderCard
      party={{ name: worker.displayName, avatarUrl: worker.avatarUrl, onTap: openWorker }}
      statusLabel={label}
      statusTone={tone}
      statusTrailing={buildOrderCardStatusTimer(order, { showPaymentCountdown: true })}
      {...orderCardVisit(order)}
      amountLabel={orderAmountLabel(status)}
      amountCents={amount.totalCents}
      onTap={openDetail}
      afterSaleSummary={summary}
      onAfterSaleTap={summary && whenIdle(openDetail)}
      liveLocation={
        status === 'EN_ROUTE' &&
        !order.fulfillmentEndedAt && (
          <CustomerWorkerLiveLocationMap
            location={order.workerLiveLocation}
            destination={destinationOf(order)}
          />
        )
      }
      actions={[
        openChat && (
          <CorvaneButton
            key="chat"
            size="small"
            type="outlined"
            label="咨询"
            onPressed={whenIdle(openChat)}
          />
        ),
        isUnpaid && (
          <CorvaneButton
            key="cancel"
            size="small"
            type="outlined"
            destructive
            label="取消订单"
            onPressed={whenIdle(unpaid.cancel)}
          />
        ),
        canReview && (
          <CorvaneButton key="review" size="small" label="评价技师" onPressed={whenIdle(review)} />
        ),
        isUnpaid && <CorvaneButton key="pay" size="small" label="去支付" onPressed={whenIdle(unpaid.pay)} />,
        afterSaleIsActive(afterSaleStatus) && (
          <CorvaneButton
            key="afterSale"
            size="small"
            type="outlined"
            label="查看售后"
            loading={afterSale.isBusy}
            onPressed={whenIdle(afterSale.run)}
          />
        ),
      ]}
    />
  );
}

/** Nothing more will happen to the order. */
const isFinal = (displayStatus: string) =>
  [
    'TRANSACTION_SUCCEEDED',
    'TRANSACTION_CANCELLED',
    'REFUND_SUCCEEDED',
    'PARTIAL_REFUND_SUCCEEDED',
    'COMPLETED',
    'CANCELLED',
  ].includes(displayStatus);

/**
 * Compares with undefined instead of testing for truth, because 0 is a valid coordinate: latitude
 * 0 with longitude 30 gives a destination, while a missing half gives none and the map gets no
 * target.
 */
function destinationOf({ address: { latitude, longitude } }: FulfillmentOrderModel) {
  return latitude === undefined || longitude === undefined ? undefined : { latitude, longitude };
}

/** The technician's page shows what is offered at the customer's address. */
function useOpenWorker(workerNo: string) {
  const route = useRoute();
  // This is the address chosen in the app through the provider, not the address stored on the
  // order.
  const address = useValue(customerOrderAddressProvider);
  // The check happens at the tap, so the technician stays tappable without a usable address and
  // the toast tells the customer what to do first. No page opens in that case.
  return () => {
    if (!address?.locationReady) CorvaneToast.show('请先选择可定位的服务地址');
    else void openWorkerDetail(route, workerNo, { location: homeServiceLocationAt({ address }) });
  };
}

function useOpenAfterSale(order: FulfillmentOrderModel) {
  const route = useRoute();
  const providers = useProviders();
  // The button shows its loading state from this action's isBusy, and a failed lookup is reported
  // through showFailure.
  return useAction(async () => {
    const afterSale = await latestAfterSaleOf(providers, order);
    // The order's status can promise an after-sale that the lookup doesn't find. That counts as a
    // notice, not as a failure, and nothing opens.
    if (!afterSale) return { notice: '暂未找到该订单的售后记录，请刷新后重试' };
    // The record just fetched goes along with its id. The call isn't awaited, so the action ends,
    // and the card's buttons come back, without waiting on the opened page.
    void openCustomerAfterSaleDetail(route, afterSale.id, afterSale);
  }, showFailure);
}
