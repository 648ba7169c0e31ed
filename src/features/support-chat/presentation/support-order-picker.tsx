/*
 * Opens a sheet with the customer's orders and gives the chosen one back to whoever pushed it. The
 * rows and the footer watch the same `supportOrdersProvider`, so a newly loaded page changes both
 * together. Sending an order closes the route with it, and that is the value the caller of
 * `pickSupportOrder` receives.
 */
import type { SupportOrder } from '#api/support-chat-models.ts';
import { type Navigator, useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { hasMore } from '#shared/application/paginated-list.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneChatPickerFrame } from '#shared/ui/chat/corvane-chat-picker-frame.tsx';
import { CorvaneChatOrderPickerItem } from '#shared/ui/chat/corvane-chat-share-item.tsx';
import { CorvaneProgress } from '#shared/ui/states/corvane-progress.tsx';
import { supportOrdersProvider } from '../application/support-chat.ts';
import styles from './support-order-picker.module.css';

/** Lets the customer choose the order that they ask about. */
export const pickSupportOrder = (navigator: Navigator) =>
  navigator.push<SupportOrder>(<SupportOrderPicker />, { kind: 'sheet', name: 'supportOrderPicker' });

function SupportOrderPicker() {
  // The type has to match the one given to `push`, since `close` hands its argument to that
  // caller.
  const route = useRoute<SupportOrder>();
  return (
    <CorvaneChatPickerFrame
      title="选择订单"
      closeLabel="关闭订单选择"
      items={useValue(supportOrdersProvider).value?.items ?? []}
      itemKey={({ id }) => id}
      itemBuilder={(order) => (
        <CorvaneChatOrderPickerItem
          orderNo={order.orderNo}
          coverImageUrl={order.serviceCoverImageUrl}
          serviceName={order.serviceName}
          status={order.status}
          paidTotalCents={order.amountCents ?? 0}
          appointmentStartAt={order.appointmentStartAt}
          onSend={() => route.close(order)}
          sendTestId={`sendOrder:${order.id}`}
        />
      )}
      footer={<Footer />}
    />
  );
}

/** How the list goes on, or why it doesn't. */
function Footer() {
  const providers = useProviders();
  const { value: orders, hasError, loading } = useValue(supportOrdersProvider);
  const loadMore = () => void providers.notifier(supportOrdersProvider).loadMore();
  // With orders on screen only a failed further page counts. Without them it is the first load's
  // error, and not while it loads again, so that a retry shows progress instead of the old
  // failure.
  const hasFailed = orders ? orders.loadMoreError !== undefined : hasError && !loading;
  // The retry repeats what failed: the next page if there are orders, otherwise the whole provider
  // from the start.
  if (hasFailed) {
    return (
      <div className={styles.footer}>
        订单加载失败，请重试
        <CorvaneButton
          type="text"
          label="重新加载"
          onPressed={orders ? loadMore : () => providers.reset(supportOrdersProvider)}
        />
      </div>
    );
  }
  // Comes after the failure check, or a failed first load, which has no orders either, would show
  // progress without end.
  if (!orders || orders.isLoadingMore) return <CorvaneProgress />;
  if (orders.items.length === 0) return <div className={styles.footer}>暂无可发送的订单</div>;
  if (!hasMore(orders)) return null;
  return (
    <div className={styles.footer}>
      <CorvaneButton type="text" label="加载更多" onPressed={loadMore} />
    </div>
  );
}
