/*
 * Picks one of several refund screens from the loaded refund entry of an order and the server's
 * time. While the entry loads or after it fails, a page with the same title stands in, and its
 * retry invalidates the entry so that it is fetched again. The cancellation screen, the only one
 * built here besides the empty state, cancels the order itself and then invalidates that same
 * entry, so the choice of screen is made anew from fresh data.
 */
import { ServerClock } from '#api/client/server-clock.ts';
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { errorText } from '#core/errors/error-text.ts';
import { CustomerAfterSaleApplyPage, CustomerAfterSaleDetailPage } from '#features/after-sales/views.ts';
import { cancelPaidOrder, customerOrderChanges } from '#features/orders/providers.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { yuanText } from '#shared/format/money.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { CorvaneCircularProgress } from '#shared/ui/states/corvane-circular-progress.tsx';
import { CorvaneEmpty } from '#shared/ui/states/corvane-empty.tsx';
import { CorvaneErrorState } from '#shared/ui/states/corvane-error-state.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { FitWidth } from '#shared/ui/text/fit-width.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import {
  customerRefundEntryProvider,
  customerRefundTarget,
} from '../../application/customer-refund-entry.ts';
import styles from './customer-refund-entry-page.module.css';
import { RefundDestinationPage } from './refund-destination-page.tsx';

/**
 * Shared by the failed load and the failed cancellation, so both word an error in the same way and
 * hand over the same advice about the network.
 */
const failureText = (error: unknown) => errorText(error, '请检查网络连接后重试');

/** The one way to a refund: it shows what the state of the order allows. */
export function CustomerRefundEntryPage({ orderId }: { orderId: string }) {
  const providers = useProviders();
  const entryProvider = customerRefundEntryProvider(orderId);
  const { value: entry, error, loading } = useValue(entryProvider);
  // Testing the entry as well as the loading flag covers a failed load, where nothing is loading
  // and no entry came. Below this block the entry is certain to exist, which the destructuring
  // relies on.
  if (loading || !entry) {
    return (
      <CorvanePage appBar={<CorvaneAppBar title="申请退款" />} className={styles.whole}>
        {loading ? (
          <CorvaneCircularProgress />
        ) : (
          <CorvaneErrorState
            title="退款信息加载失败"
            message={failureText(error)}
            actionLabel="重新加载"
            onAction={() => providers.invalidate(entryProvider)}
          />
        )}
      </CorvanePage>
    );
  }
  const { order, afterSale } = entry;
  // What is allowed depends on the time as well as on the order, so the server's clock is asked
  // and not the device's, which the customer may have set wrong. The time is read during
  // rendering: the target moves on when the page renders again, not at the very moment a limit
  // passes.
  const target = customerRefundTarget(entry, ServerClock.instance.now());
  switch (target) {
    case 'afterSaleDetail':
      return <CustomerAfterSaleDetailPage afterSaleId={afterSale?.id ?? ''} initial={afterSale} />;
    case 'applyAfterSale':
      return <CustomerAfterSaleApplyPage order={order} previous={afterSale} />;
    case 'destination':
      return <RefundDestinationPage order={order} />;
    case 'cancelBeforeDeparture':
      return <CancellationPage order={order} />;
    // Takes the unpaid case and whatever target has no screen of its own; only the title tells the
    // two apart.
    default:
      return (
        <CorvanePage appBar={<CorvaneAppBar title="申请退款" />}>
          <CorvaneEmpty
            fullPage
            type="orders"
            title={target === 'unpaid' ? '未付款，无需退款' : '暂不支持退款'}
          />
        </CorvanePage>
      );
  }
}

function CancellationPage({ order }: { order: FulfillmentOrderModel }) {
  const providers = useProviders();
  const cancellation = useAction(
    async () => {
      try {
        await cancelPaidOrder(providers, { orderId: order.id });
        return { success: '订单已取消，退款正在原路退回' };
      } finally {
        // Runs after a failure too: a request that ended in an error may still have reached the
        // server, so the order's state has to be loaded again before the customer decides on
        // another try.
        providers.invalidate(customerRefundEntryProvider(order.id));
      }
    },
    (error) => CorvaneToast.show(failureText(error)),
  );
  // A change to this order that is already known to the shared provider keeps the button loading,
  // even when it wasn't started by this button. Without it a second cancellation could be sent
  // while the first is under way.
  const isChanging = useValue(customerOrderChanges({ orderId: order.id })) !== undefined;
  return (
    <CorvanePage appBar={<CorvaneAppBar title="申请退款" />} className={styles.cancellation}>
      <CorvaneSurfaceCard padding={16} className={styles.card}>
        <CorvaneText as="h2" variant="sectionTitle">
          {order.service.name}
        </CorvaneText>
        <CorvaneText as="p" variant="secondary">
          <FitWidth>订单号：{order.orderNo}</FitWidth>
        </CorvaneText>
        <CorvaneText as="p" variant="secondary" className={styles.amountLabel}>
          退款金额
        </CorvaneText>
        <CorvaneText as="p" className={styles.amount}>
          {yuanText(order.amount.totalCents)}
        </CorvaneText>
        <CorvaneText as="p" variant="secondary">
          技师尚未出发，确认后将取消订单，已支付金额全额原路退回，已使用的优惠券也会退回。
        </CorvaneText>
      </CorvaneSurfaceCard>
      <CorvaneButton
        expand
        label="确认取消并退款"
        loading={cancellation.isBusy || isChanging}
        onPressed={cancellation.run}
      />
    </CorvanePage>
  );
}
