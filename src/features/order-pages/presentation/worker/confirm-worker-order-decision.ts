/*
 * Takes a technician's yes or no to an order from the question to the toast. Accepting asks for a
 * plain confirmation and rejecting asks for a reason; the answer then picks the request that is
 * sent. The screen on top at the start is remembered, because it decides later whether to send at
 * all and which message fits.
 */
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { errorText, requestFailures } from '#core/errors/error-text.ts';
import { acceptOrder, rejectOrder, workerOrderChanges } from '#features/orders/providers.ts';
import type { Navigator } from '#runtime/navigation/index.ts';
import { DroppedRun, type Providers } from '#runtime/providers/index.ts';
import { showCorvaneConfirmDialog } from '#shared/ui/dialogs/show-corvane-confirm-dialog.tsx';
import { showCorvaneCupertinoActionSheet } from '#shared/ui/dialogs/show-corvane-cupertino-action-sheet.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { stepElsewhere } from './worker-order-failure.ts';

export type WorkerOrderDecision = 'accept' | 'reject';

const rejectionReasons = [
  '时间冲突，无法按时服务',
  '距离过远，无法及时到达',
  '暂时无法提供该服务',
  '临时有事，无法接单',
];

interface Screen {
  readonly navigator: Navigator;
  readonly providers: Providers;
}

/**
 * Asks the technician, sends the decision and shows its outcome, also when the order has left its list meanwhile. Returns
 * the order as it is then, or nothing if they thought better of it, or it failed.
 */
export async function confirmWorkerOrderDecision(
  { navigator, providers }: Screen,
  orderId: string,
  decision: WorkerOrderDecision,
  { acceptLabel = '接单' } = {},
): Promise<FulfillmentOrderModel | undefined> {
  // Ends before any dialog opens, and the caller gets the same undefined as after a cancelled
  // question.
  if (providers.read(workerOrderChanges(orderId))) return undefined;
  // Must be read before the dialog opens, as the dialog itself would be the top afterwards.
  const screen = navigator.top;
  const isAcceptance = decision === 'accept';
  const answer = isAcceptance
    ? await showCorvaneConfirmDialog(navigator, acceptLabel, `${acceptLabel}？`, {
        message: '接单后将向你展示客户的完整服务地址和联系方式。',
      })
    : await chooseRejectionReason(navigator);
  // Covers a dismissed dialog as well as a screen that closed while the question stood: even a yes
  // sends nothing then.
  if (!answer || !screen.isOpen()) return undefined;

  try {
    // Acceptance yields `true`, rejection the chosen text, so the type of the answer tells the two
    // requests apart.
    const order = await (answer === true
      ? acceptOrder(providers, { orderId })
      : rejectOrder(providers, { orderId, reason: answer }));
    // Being open was enough to send, but the toast needs the screen on top. The order is returned
    // either way.
    if (screen.isTop()) CorvaneToast.success(isAcceptance ? '接单成功' : '已拒绝订单，正在为用户退款');
    return order;
  } catch (error) {
    // Passed on without a toast, so callers must expect a rejection here besides the undefined of
    // other failures.
    if (error instanceof DroppedRun) throw error;
    CorvaneToast.error(
      screen.isTop() ? errorText(error, undefined, requestFailures) : stepElsewhere.tellsElsewhere,
    );
    return undefined;
  }
}

const chooseRejectionReason = (navigator: Navigator) =>
  showCorvaneCupertinoActionSheet(
    navigator,
    rejectionReasons.map((reason) => ({ value: reason, label: reason, destructive: true })),
    { title: '请选择拒单原因', message: '拒单后订单会关闭，并为用户发起全额退款。' },
  );
