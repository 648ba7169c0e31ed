/*
 * Lets a technician accept or reject an order, each after a question of its own. Rejecting needs a
 * chosen reason and accepting a confirmation; dismissing either sends nothing. The outcome is
 * returned as a success text, while failures are turned into an error toast. After an acceptance
 * the caller's `onAccepted` runs too, provided the order's route is still the current one.
 */
import { acceptOrder, rejectOrder, workerOrderChanges } from '#features/orders/providers.ts';
import { type Navigator, useRoute } from '#runtime/navigation/index.ts';
import { useProviders } from '#runtime/providers/index.ts';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { showCorvaneConfirmDialog } from '#shared/ui/dialogs/show-corvane-confirm-dialog.tsx';
import { showCorvaneCupertinoActionSheet } from '#shared/ui/dialogs/show-corvane-cupertino-action-sheet.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { workerOrderFailureText } from './worker-order-failure.ts';

export type WorkerOrderDecision = 'accept' | 'reject';

/**
 * The chosen text itself is sent as the reason, so a change of wording here also changes what is
 * sent.
 */
const rejectionReasons = [
  '时间冲突，无法按时服务',
  '距离过远，无法及时到达',
  '暂时无法提供该服务',
  '临时有事，无法接单',
];

interface DecisionOptions {
  /**
   * Serves as both the button's label and the dialog's title: the default gives “接单” and “接单？”.
   */
  readonly acceptLabel?: string;
  /** Leads to where an accepted order goes on, unless the technician has gone on elsewhere by then. */
  readonly onAccepted?: (() => void) | undefined;
}

/** Asks the technician, and sends what they decide. */
export function useWorkerOrderDecision(
  orderId: string,
  { acceptLabel = '接单', onAccepted }: DecisionOptions = {},
) {
  const route = useRoute();
  const providers = useProviders();
  return useAction(
    async (decision: WorkerOrderDecision) => {
      // Read at the press and not at render, so it also sees a change that another screen has
      // begun since. The press is then dropped without a word, before any question is shown.
      if (providers.read(workerOrderChanges({ orderId }))) return;
      if (decision === 'reject') {
        const reason = await chooseRejectionReason(route);
        if (!reason) return;
        await rejectOrder(providers, { orderId, reason });
        return { success: '已拒绝订单，正在为用户退款' };
      }
      const isSure = await showCorvaneConfirmDialog(route, acceptLabel, `${acceptLabel}？`, {
        message: '接单后将向你展示客户的完整服务地址和联系方式。',
      });
      if (!isSure) return;
      await acceptOrder(providers, { orderId });
      // Checked after the wait, since the technician may have moved on meanwhile. The success text
      // is returned in both cases. If `acceptOrder` fails, neither this line nor the text is
      // reached.
      if (route.isCurrent()) onAccepted?.();
      return { success: '接单成功' };
    },
    (error) => CorvaneToast.error(workerOrderFailureText(error)),
  );
}

const chooseRejectionReason = (navigator: Navigator) =>
  showCorvaneCupertinoActionSheet(
    navigator,
    rejectionReasons.map((reason) => ({ value: reason, label: reason, destructive: true })),
    { title: '请选择拒单原因', message: '拒单后订单会关闭，并为用户发起全额退款。' },
  );
