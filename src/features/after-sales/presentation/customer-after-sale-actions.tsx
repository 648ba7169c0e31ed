/*
 * Shows the bottom bar with what the customer may do about an after-sale and runs the chosen
 * action. Flags on the item pick the buttons: an open answer to a cancellation takes the whole
 * bar, otherwise revising, asking the platform and withdrawing appear as allowed. Answering,
 * intervention and withdrawal first ask for confirmation and then go through the detail
 * controller, while a revision fetches the order and opens the application page. The actions share
 * one lock, so while one runs, or the order is being changed elsewhere, the others can't start.
 */
import type { CustomerOrderAfterSaleModel } from '#api/customer-after-sales-models.ts';
import { refundAmountCents, refundConsequence } from '#features/orders/domain/customer-after-sale-policy.ts';
import { customerOrderChanges } from '#features/orders/providers.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { type NotifierProvider, useProviders, useValue } from '#runtime/providers/index.ts';
import { yuanText } from '#shared/format/money.ts';
import { CorvaneBottomActionBar } from '#shared/ui/bars/corvane-bottom-action-bar.tsx';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { showCorvaneConfirmDialog } from '#shared/ui/dialogs/show-corvane-confirm-dialog.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { failureToast } from '#shared/ui/toast/failure-toast.ts';
import type { CustomerAfterSaleDetailController } from '../application/customer-after-sale-detail-controller.ts';
import { openCustomerAfterSaleApply } from '../routes.ts';
import styles from './customer-after-sale-actions.module.css';

const showFailure = failureToast('售后详情加载失败，请稍后重试');

interface CustomerAfterSaleActionsProps {
  item: CustomerOrderAfterSaleModel;
  detailProvider: NotifierProvider<CustomerAfterSaleDetailController>;
}

/** What the backend lets a customer do about an after-sale. A technician's wish to cancel wants an answer first. */
export function CustomerAfterSaleActions({ item, detailProvider }: CustomerAfterSaleActionsProps) {
  const route = useRoute();
  const providers = useProviders();
  // A function, so the notifier is looked up when an action needs it and not on every render.
  const detail = () => providers.notifier(detailProvider);

  // Both answers take the same path: ask, stop unless confirmed, send, then tell the outcome. The
  // dialogs differ because agreeing moves money and has to name the amounts.
  const respond = async (decision: 'AGREE' | 'REJECT') => {
    const isSure = await (decision === 'AGREE' ? askToAgree(item) : askToReject());
    if (!isSure) return;
    // The status comes from the response, since `item` still describes the after-sale as it was
    // before the answer.
    const { status } = await detail().respond(item, decision);
    // No `{ success }`: the refund itself may have failed.
    if (route.isOpen()) tellAnswer(decision, status);
  };
  // Each answer is an action of its own, so the agree button can show its progress without doing
  // so for a rejection.
  const agreement = useAction(() => respond('AGREE'), showFailure);
  const rejection = useAction(() => respond('REJECT'), showFailure);

  const intervention = useAction(async () => {
    const isSure = await showCorvaneConfirmDialog(route, '申请介入', '申请平台介入？', {
      message: '平台会核对订单、聊天记录和双方说明后作出处理。建议先与技师充分沟通。',
    });
    if (!isSure) return;
    await detail().intervene();
    return { success: '已申请平台介入' };
  }, showFailure);

  const withdrawal = useAction(async () => {
    const isSure = await showCorvaneConfirmDialog(route, '确认撤销', '撤销本次售后？', {
      message: '撤销后本次申请将结束，已有协商记录会保留；仍在售后期限内可重新申请。',
      destructive: true,
    });
    if (!isSure) return;
    await detail().withdraw();
    return { success: '售后已撤销' };
  }, showFailure);

  // The order is fetched first because the application page needs it; without one nothing opens.
  // `void` leaves the opened page unawaited, so this action doesn't stay busy for as long as the
  // customer is filling in the form.
  const revision = useAction(async () => {
    const order = await detail().originalForResubmission();
    if (order) void openCustomerAfterSaleApply(route, { order, revised: item });
  }, showFailure);

  // Looked up by order and not by after-sale, so a change to the same order that began on another
  // page also blocks this bar. `undefined` means none is under way.
  const isChanging = useValue(customerOrderChanges({ orderId: item.order.id })) !== undefined;
  const isBusy =
    isChanging || [agreement, rejection, intervention, withdrawal, revision].some((action) => action.isBusy);
  // A button whose handler is undefined can't start anything, so passing every handler through
  // here is what enforces the shared lock.
  const whenIdle = (action: () => void) => (isBusy ? undefined : action);
  // Spells out the deductions before the customer agrees. The default for `refundCents` applies
  // only when the field is undefined: a refund of 0 stays 0 and isn't replaced by
  // `refundAmountCents(item)`.
  const askToAgree = ({ customerDeduction: deduction, orderStatusSnapshot, order }: typeof item) => {
    // Without a deduction there are no figures to agree to, so this counts as a refusal of the
    // dialog and `respond` sends nothing.
    if (!deduction) return false;
    const { serviceCents, fareCents, refundCents = refundAmountCents(item) } = deduction;
    return showCorvaneConfirmDialog(route, '同意退款', '同意取消及退款？', {
      message:
        `服务费扣款 ${yuanText(serviceCents)}，出行费扣款 ${yuanText(fareCents)}，预计退款 ${yuanText(refundCents)}。` +
        `同意后将立即发起退款。${refundConsequence(orderStatusSnapshot ?? order.status)}`,
    });
  };
  const askToReject = () =>
    showCorvaneConfirmDialog(route, '确认拒绝', '拒绝取消方案？', {
      message: '拒绝后不会按本方案退款，技师可以申请平台审核或撤回申请。',
    });

  // Comes before the other flags are read, so the remaining buttons stay away while an answer is
  // wanted, even if their flags are set.
  if (item.canRespondWorkerCancellation) {
    // Agreeing also needs `customerDeduction`; when that is missing its handler is undefined,
    // while rejecting stays possible.
    return (
      <CorvaneBottomActionBar>
        <div className={styles.actions}>
          <CorvaneButton
            type="outlined"
            size="large"
            expand
            label="拒绝"
            onPressed={whenIdle(rejection.run)}
          />
          <CorvaneButton
            size="large"
            expand
            label="同意退款"
            loading={agreement.isBusy}
            onPressed={item.customerDeduction && whenIdle(agreement.run)}
          />
        </div>
      </CorvaneBottomActionBar>
    );
  }
  const { canResubmitNegotiation, canRequestPlatformIntervention, canWithdraw } = item;
  // Returns no bar at all when nothing is allowed, which avoids an empty strip at the bottom.
  if (!canResubmitNegotiation && !canRequestPlatformIntervention && !canWithdraw) return null;
  return (
    <CorvaneBottomActionBar>
      <div className={styles.actions}>
        {canResubmitNegotiation && (
          <CorvaneButton
            type="outlined"
            size="large"
            expand
            label="修改方案"
            loading={revision.isBusy}
            onPressed={whenIdle(revision.run)}
          />
        )}
        {canRequestPlatformIntervention && (
          <CorvaneButton
            size="large"
            expand
            label="平台介入"
            loading={intervention.isBusy}
            onPressed={whenIdle(intervention.run)}
          />
        )}
        {canWithdraw && (
          <CorvaneButton
            type="outlined"
            size="large"
            destructive
            expand
            label="撤销售后"
            loading={withdrawal.isBusy}
            onPressed={whenIdle(withdrawal.run)}
            className={styles.wholeLine}
            testId="withdrawAfterSaleButton"
          />
        )}
      </div>
    </CorvaneBottomActionBar>
  );
}

/**
 * A failed refund doesn't undo the agreement, so it gets a neutral message in place of a success.
 * After agreeing, a status other than `REFUND_FAILED` or `REFUNDED` is told as a refund in
 * progress.
 */
function tellAnswer(decision: 'AGREE' | 'REJECT', status: string) {
  if (decision === 'REJECT') CorvaneToast.success('已拒绝取消方案');
  else if (status === 'REFUND_FAILED') CorvaneToast.show('已同意取消，退款暂未成功，平台会继续处理');
  else CorvaneToast.success(status === 'REFUNDED' ? '已同意，退款已完成' : '已同意，退款处理中');
}
