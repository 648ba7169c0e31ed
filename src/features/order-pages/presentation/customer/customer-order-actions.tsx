/*
 * Builds the bottom bar of the customer's order page from the order, its after-sales and two
 * pending operations. The flags are worked out first, the bar is dropped when they leave nothing
 * to offer, and the remaining flags pick the buttons. Cancelling takes one of two paths: an unpaid
 * order goes through the booking feature's hook, a paid one through a confirmation and a refunding
 * request. Both operations share one busy check, so while either runs no button in the bar has a
 * handler.
 */
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { customerOrderUnreachableProcessingStatus } from '#features/after-sales/domain/customer-after-sale-format.ts';
import { openCustomerAfterSaleApply, openCustomerAfterSaleDetail } from '#features/after-sales/routes.ts';
import { useUnpaidOrder } from '#features/booking/views.ts';
import { reviewsEnabledProvider } from '#features/client-features/providers.ts';
import {
  customerOrderCanApplyAfterSale,
  customerOrderCanCancelBeforeDeparture,
  customerRemainingRefundAmountCents,
} from '#features/orders/domain/customer-after-sale-policy.ts';
import { afterSaleIsActive } from '#features/orders/domain/fulfilment-rules.ts';
import { cancelPaidOrder } from '#features/orders/providers.ts';
import { showOrderFailure } from '#features/orders/views.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { serverTimeProvider } from '#shared/application/server-time.ts';
import { CorvaneBottomActionBar } from '#shared/ui/bars/corvane-bottom-action-bar.tsx';
import { CorvaneInlineActionButton } from '#shared/ui/buttons/corvane-inline-action-button.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { showCorvaneConfirmDialog } from '#shared/ui/dialogs/show-corvane-confirm-dialog.tsx';
import styles from '#shared/ui/orders/order-page.module.css';
import type { CustomerOrderDetailState } from '../../application/customer-order-detail.ts';
import { openCustomerOrderReview } from '../../routes.ts';

interface CustomerOrderActionsProps {
  detail: CustomerOrderDetailState;
  /**
   * Undefined leaves the consult button out altogether, rather than showing it disabled.
   */
  onChat: (() => void) | undefined;
  onChanged: () => Promise<void>;
}

/** What a customer can do with an order at this moment. */
export function CustomerOrderActions({ detail, onChat, onChanged }: CustomerOrderActionsProps) {
  const { order, afterSales } = detail;
  const route = useRoute();
  const reviewsEnabled = useValue(reviewsEnabledProvider);
  // The time limit is checked against the time from serverTimeProvider, not against the device's
  // clock.
  const isInTime = useValue(serverTimeProvider, (now) => customerOrderCanApplyAfterSale(order, now));
  const unpaid = useUnpaidOrder(order, { onChanged: () => void onChanged() });
  const cancellation = useCancellationBeforeDeparture(order);

  // The first entry is taken as the current one, so the list has to arrive newest first. An empty
  // list leaves this undefined, and the code below falls back to the order itself.
  const [latest] = afterSales;
  const unreachable = customerOrderUnreachableProcessingStatus(order, latest);
  // A loaded record outranks the status on the order, which may lag behind it. With nothing loaded
  // the order's own status decides, so an order marked WAITING_WORKER doesn't offer a second
  // application while its list is still on the way.
  const isInAfterSale =
    unreachable !== undefined || afterSaleIsActive(latest ? latest.status : order.afterSaleStatus);
  // All three must hold: with 0 cents left to refund, the button is missing even when the time
  // limit hasn't passed and no after-sale is open.
  const canApply = isInTime && !isInAfterSale && customerRemainingRefundAmountCents(order) > 0;
  // The progress button needs the record's id, so the order's status alone is not enough to show
  // it.
  const activeAfterSale = latest && afterSaleIsActive(latest.status) ? latest : undefined;
  const isUnpaid = order.status === 'PENDING_PAYMENT';
  const canCancel = isUnpaid || customerOrderCanCancelBeforeDeparture(order.status);
  const isCompleted = order.status === 'COMPLETED';
  // Payment needs no check of its own here, because an unpaid order already makes canCancel true.
  // The return has to stay below the hooks, which React expects in the same order on each render.
  if (!canCancel && !onChat && !canApply && !activeAfterSale && !isCompleted) return null;

  const applyForAfterSale = async () => {
    // The earlier after-sale, if there is one, goes along to the application page. The result is
    // an id when something was submitted; without one the customer simply stays on the order.
    const afterSaleId = await openCustomerAfterSaleApply(route, { order, previous: latest });
    if (afterSaleId) await openCustomerAfterSaleDetail(route, afterSaleId);
  };
  // Gives undefined in place of the handler while a payment or cancellation runs, so that a
  // customer can't, for example, start an after-sale on an order that is just being cancelled.
  const whenIdle = (action: () => void) => (unpaid.isBusy || cancellation.isBusy ? undefined : action);
  return (
    <CorvaneBottomActionBar>
      <div className={styles.actions}>
        {canCancel && (
          <CorvaneInlineActionButton
            label="取消订单"
            outlined
            destructive
            onPressed={whenIdle(isUnpaid ? unpaid.cancel : cancellation.run)}
          />
        )}
        {onChat && <CorvaneInlineActionButton label="咨询" outlined onPressed={whenIdle(onChat)} />}
        {canApply && (
          <CorvaneInlineActionButton
            label={latest ? '再次售后' : '申请售后'}
            outlined
            onPressed={whenIdle(applyForAfterSale)}
          />
        )}
        {activeAfterSale && (
          <CorvaneInlineActionButton
            label={progressLabel(unreachable)}
            outlined
            onPressed={whenIdle(() => void openCustomerAfterSaleDetail(route, activeAfterSale.id))}
          />
        )}
        {isCompleted && reviewsEnabled && (
          <CorvaneInlineActionButton
            label={order.reviewedAt ? '查看评价' : '评价技师'}
            outlined
            onPressed={whenIdle(() => void openCustomerOrderReview(route, order))}
          />
        )}
        {isUnpaid && <CorvaneInlineActionButton label="去支付" onPressed={whenIdle(unpaid.pay)} />}
      </div>
    </CorvaneBottomActionBar>
  );
}

/**
 * Without an unreachable stage this is an ordinary after-sale. With one, PREPARING reads as
 * progress, and later stages such as REFUNDING as details of the deduction.
 */
function progressLabel(unreachable: string | undefined) {
  if (unreachable === undefined) return '查看售后';
  return unreachable === 'PREPARING' ? '处理进度' : '扣费详情';
}

/** A paid order is given back in full as long as the technician hasn't set off. */
function useCancellationBeforeDeparture(order: FulfillmentOrderModel) {
  const route = useRoute();
  const providers = useProviders();
  return useAction(async () => {
    // Picks the wording of the dialog and nothing else; the request is the same whether or not a
    // technician has accepted.
    const isAccepted = order.status === 'ACCEPTED';
    const isSure = await showCorvaneConfirmDialog(route, '确认取消', '取消订单？', {
      message: isAccepted
        ? '技师尚未出发，取消后将全额原路退款，已使用的优惠券也会退回。'
        : '技师接单前取消将全额原路退款，已使用的优惠券也会退回。',
      cancelLabel: '继续等待',
      destructive: true,
    });
    // Backing out ends the action with no result, before anything is sent.
    if (!isSure) return;
    // A rejected request skips the success text below and ends up in showOrderFailure, which
    // useAction is given for failures.
    await cancelPaidOrder(providers, { orderId: order.id });
    return { success: '订单已取消，退款正在原路退回' };
  }, showOrderFailure);
}
