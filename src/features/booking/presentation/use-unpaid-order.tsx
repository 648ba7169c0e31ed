import {
  cancelUnpaidOrder,
  customerOrderChanges,
  customerOrderTabsProvider,
} from '#features/orders/providers.ts';
import { lazyPage, type Navigator, useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { CorvaneDialog } from '#shared/ui/dialogs/corvane-dialog.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { failureToast } from '#shared/ui/toast/failure-toast.ts';
import { payOrder } from '../application/checkout.ts';
import { paymentOutcomes } from '../domain/payment.ts';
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

const outcomesHere: typeof paymentOutcomes = {
  ...paymentOutcomes,
  failed: '支付未成功，请重新支付',
  processing: '支付结果确认中，请稍后查看',
  unpaid: '尚未完成支付，可继续支付',
};

interface UnpaidOrderOptions {
  /** The order may be another one now. Lists of orders load again by themselves. */
  onChanged?: () => void;
}

/**
 * What a customer can do with an order that isn't paid yet. The outcome shows as a toast.
 *
 * ```tsx
 * const unpaid = useUnpaidOrder(order, { onChanged: reload });
 * <CorvaneButton label="去支付" onPressed={unpaid.isBusy ? undefined : unpaid.pay} />
 * ```
 */
export function useUnpaidOrder(
  { id, worker: { workerNo } }: UnpaidOrder,
  { onChanged }: UnpaidOrderOptions = {},
) {
  const route = useRoute();
  const providers = useProviders();
  const isChanging = useValue(customerOrderChanges({ orderId: id })) !== undefined;

  const reportChange = () => {
    providers.read(customerOrderTabsProvider).invalidateLists({ summary: true });
    onChanged?.();
  };
  const showFailure = failureToast();

  const choosePayment = async () => {
    const scene = await showCustomerPaymentMethodSheet(route, id, workerNo);
    if (!scene) return;
    if (scene === 'WECHAT_FRIEND_PAY') {
      await openCustomerFriendPayPage(route, id, workerNo);
      return reportChange();
    }
    const launch = launchCustomerPayment.bind(undefined, providers, route);
    const { state } = await payOrder(providers, id, scene, launch).catch((error) => {
      reportChange();
      throw error;
    });
    if (route.isOpen()) {
      const outcomes = route.isCurrent() ? outcomesHere : paymentOutcomes;
      CorvaneToast.show(outcomes[state], { type: state === 'succeeded' ? 'success' : 'info' });
    }
    if (state !== 'unpaid') reportChange();
  };
  const pay = useAction(choosePayment, showFailure);

  const cancel = useAction(async () => {
    const choice = await showCustomerCancelUnpaidDialog(route);
    if (!choice) return;
    if (choice === 'continuePayment') return choosePayment();
    try {
      await cancelUnpaidOrder(providers, { orderId: id });
      return { success: '订单已取消' };
    } finally {
      reportChange();
    }
  }, showFailure);

  return {
    /** Asks how to pay, and leads through the payment or to the page on which a friend can be asked. */
    pay: () => void pay.run(),
    /** Asks whether to cancel the order or to pay for it after all. */
    cancel: () => void cancel.run(),
    /** One of these runs for the order, here or on another page. */
    isBusy: pay.isBusy || cancel.isBusy || isChanging,
  };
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
