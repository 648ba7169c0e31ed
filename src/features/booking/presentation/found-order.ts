import type { CustomerOrderCheckoutModel } from '#api/customer-orders-models.ts';
import { openOrders } from '#features/order-pages/routes.ts';
import { navigatorProvider } from '#runtime/navigation/index.ts';
import type { Providers } from '#runtime/providers/index.ts';
import { showCorvaneConfirmDialog } from '#shared/ui/dialogs/show-corvane-confirm-dialog.tsx';

/** Leads to an order that the customer doesn't know of yet, since the answer to their booking never came. */
export async function leadToFoundOrder(
  providers: Providers,
  { orderNo, status }: CustomerOrderCheckoutModel,
): Promise<void> {
  if (status !== 'PENDING_PAYMENT') return;
  const navigator = providers.notifier(navigatorProvider);
  const wantsToPay = await showCorvaneConfirmDialog(navigator, '去支付', '上次的预约已提交', {
    message: `订单 ${orderNo} 已生成，正等待支付。请勿重复预约，超时未支付会自动取消。`,
    cancelLabel: '稍后再说',
  });
  if (wantsToPay) void openOrders(navigator, 'pendingPayment');
}
