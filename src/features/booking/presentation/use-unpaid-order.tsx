import { errorText } from '#core/errors/error-text.ts';
import { WechatOpenSdkException } from '#core/wechat/wechat-open-sdk.ts';
import { lazyPage, type Navigator, useNavigator, useRoute, useStillHere } from '#runtime/navigation/index.ts';
import { useContainer } from '#runtime/providers/index.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneDialog } from '#shared/ui/dialogs/corvane-dialog.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { customerCheckoutProvider } from '../application/customer-checkout-controller.ts';
import { CustomerPaymentLaunchException, type CustomerPaymentLaunchState } from '../domain/payment.ts';
import { launchCustomerPayment } from './launch-customer-payment.ts';
import { showCustomerPaymentMethodSheet } from './payment-method-sheet.tsx';

const friendPayPage = lazyPage(() =>
  import('./customer-friend-pay-page.tsx').then((module) => module.CustomerFriendPayPage),
);

/** Opens the page on which a friend can be asked to pay an order. Reload the order when it has closed. */
export const openCustomerFriendPayPage = (navigator: Navigator, orderId: string, workerNo: string) =>
  navigator.push(friendPayPage({ orderId, workerNo }), { name: 'friendPay' });

interface UnpaidOrder {
  readonly id: string;
  readonly worker: { readonly workerNo: string };
}

const outcomes: Readonly<Record<CustomerPaymentLaunchState, string>> = {
  succeeded: '支付成功，订单已发送给技师',
  failed: '支付未成功，请重新支付',
  processing: '支付结果确认中，请稍后查看',
  cancelled: '订单已取消，请在订单详情查看支付及退款进度',
  unpaid: '尚未完成支付，可继续支付',
};

/**
 * What a customer can do with an order that isn't paid yet. Both tell the customer how it went, and return whether
 * the order may have changed, so that the page loads it anew.
 *
 * ```tsx
 * const unpaid = useUnpaidOrder();
 * const pay = useAction(async () => (await unpaid.pay(order)) && reload());
 * ```
 */
export function useUnpaidOrder() {
  const navigator = useNavigator();
  const providers = useContainer();
  const isStillHere = useStillHere();

  /** Asks how to pay, and leads through the payment or to the page on which a friend can be asked. */
  async function pay({ id, worker: { workerNo } }: UnpaidOrder): Promise<boolean> {
    const checkout = providers.notifier(customerCheckoutProvider);
    const scene = await showCustomerPaymentMethodSheet(navigator, checkout, id, workerNo);
    if (!scene || !isStillHere()) return false;
    if (scene === 'WECHAT_FRIEND_PAY') {
      await openCustomerFriendPayPage(navigator, id, workerNo);
      return true;
    }
    try {
      const launch = launchCustomerPayment.bind(undefined, providers);
      const result = await checkout.pay(isStillHere, launch, id, scene);
      if (!result || !isStillHere()) return result !== undefined;
      CorvaneToast.show(outcomes[result.state], { type: result.state === 'succeeded' ? 'success' : 'info' });
      return result.state !== 'unpaid';
    } catch (error) {
      if (isStillHere()) CorvaneToast.show(errorText(error));
      const hasBegun =
        error instanceof CustomerPaymentLaunchException || error instanceof WechatOpenSdkException;
      return !hasBegun;
    }
  }

  /** Asks whether to cancel the order or to pay for it after all. */
  async function cancel(order: UnpaidOrder): Promise<boolean> {
    const choice = await showCustomerCancelUnpaidDialog(navigator);
    if (!choice || !isStillHere()) return false;
    if (choice === 'continuePayment') return pay(order);
    try {
      const cancelled = await providers.notifier(customerCheckoutProvider).cancelUnpaid(order.id);
      if (cancelled && isStillHere()) CorvaneToast.success('订单已取消');
      return cancelled !== undefined;
    } catch (error) {
      if (isStillHere()) CorvaneToast.show(errorText(error));
      return true;
    }
  }

  return { pay, cancel };
}

type CustomerCancelUnpaidAction = 'continuePayment' | 'cancelOrder';

const showCustomerCancelUnpaidDialog = (navigator: Navigator) =>
  navigator.push<CustomerCancelUnpaidAction>(<CancelUnpaidDialog />, {
    kind: 'dialog',
    name: 'cancelUnpaid',
  });

function CancelUnpaidDialog() {
  const route = useRoute<CustomerCancelUnpaidAction>();
  return (
    <CorvaneDialog
      title="取消订单？"
      actions={
        <>
          <CorvaneButton
            type="outlined"
            size="large"
            label="继续支付"
            onPressed={() => route.close('continuePayment')}
          />
          <CorvaneButton
            type="tonal"
            size="large"
            destructive
            label="确认取消"
            onPressed={() => route.close('cancelOrder')}
          />
        </>
      }
    >
      订单尚未支付，取消后订单将关闭，已锁定的优惠券会立即退回。
    </CorvaneDialog>
  );
}
