/*
 * Collects a customer's reason, amount and description, and sends them as a new or revised
 * after-sale application. The reason and the latest order select a refund preview, and that
 * preview decides whether the amount is an input or a fixed breakdown. Submitting validates the
 * form, calculates the refund once more and sends only if the customer has seen that same
 * calculation. The page then closes with the id of the after-sale. While an application for the
 * order is under way, the fields are locked.
 */
import { useState } from 'react';
import type {
  CustomerOrderAfterSaleModel,
  CustomerOrderAfterSaleRefundPreviewModel,
} from '#api/customer-after-sales-models.ts';
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import {
  customerRemainingRefundAmountCents,
  customerRequestedRefund,
  refundConsequence,
} from '#features/orders/domain/customer-after-sale-policy.ts';
import {
  applyForRefund,
  customerOrderChanges,
  customerRefundPreviewProvider,
  latestCustomerOrderProvider,
} from '#features/orders/providers.ts';
import { orderFailureText, showOrderFailure } from '#features/orders/views.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { OvertakenRun, useProviders, useValue } from '#runtime/providers/index.ts';
import { yuanFigures, yuanText } from '#shared/format/money.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvaneBottomButton } from '#shared/ui/bars/corvane-bottom-action-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { CorvaneInput } from '#shared/ui/forms/corvane-input.tsx';
import { CorvaneTextarea } from '#shared/ui/forms/corvane-textarea.tsx';
import { CorvaneOrderDetailGroup } from '#shared/ui/orders/corvane-order-detail.tsx';
import orderPageStyles from '#shared/ui/orders/order-page.module.css';
import { CorvaneLinearProgress } from '#shared/ui/states/corvane-progress.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { AfterSaleOrderCard } from './after-sale-order-card.tsx';
import {
  type AfterSaleReason,
  AfterSaleReasonCard,
  initialReason,
  reasonCodeOf,
} from './after-sale-reason-card.tsx';
import { CalculatedRefund } from './calculated-refund.tsx';
import styles from './customer-after-sale-apply-page.module.css';

interface CustomerAfterSaleApplyPageProps {
  /**
   * The order as it was when the page opened. It seeds the live order and the first reason; what
   * is shown and sent is read from the latest order.
   */
  order: FulfillmentOrderModel;
  /** The application that goes into another round. */
  revised?: CustomerOrderAfterSaleModel | undefined;
  /** The after-sale before this one, which is over. */
  previous?: CustomerOrderAfterSaleModel | undefined;
}

/** Where a customer asks for money back. Closes with the id of the after-sale. */
export function CustomerAfterSaleApplyPage({
  order: opened,
  revised,
  previous,
}: CustomerAfterSaleApplyPageProps) {
  // The visit may go on meanwhile, and every step of it changes what is given back.
  const order = useValue(latestCustomerOrderProvider(opened));
  const route = useRoute<string>();
  const providers = useProviders();
  // The initializer runs once, so later renders don't overwrite what the customer has chosen
  // since.
  const [reason, setReason] = useState(() => initialReason(opened, revised));
  const [description, setDescription] = useState(revised?.reasonText ?? '');
  /** What was typed, and the calculation that it counts for: the next one brings an amount of its own. */
  const [amount, setAmount] = useState<{ readonly text: string; readonly preview: string }>();
  const reasonCode = reasonCodeOf(reason);
  // Order, reason code and order status together identify a calculation. Picking another reason or
  // a step in the visit therefore leads to a different preview, not to an outdated one under the
  // same key.
  const previewProvider = customerRefundPreviewProvider({
    orderId: order.id,
    reasonCode,
    orderStatus: order.status,
  });
  const { value: preview, error, loading } = useValue(previewProvider);
  // Typed text counts only while the preview is the one it was typed for. If 30 was typed against
  // a preview of 5000 cents and a new one brings 4500, the stored JSON no longer matches and the
  // field returns to the proposed amount. Deriving this during render needs no effect to reset the
  // field.
  const amountText =
    amount && amount.preview === JSON.stringify(preview) ? amount.text : proposedAmount(preview, revised);

  // Compares codes and not objects, since each tile press creates a new object. Choosing the same
  // reason again thus keeps the typed amount, while a real change drops it, even if the customer
  // later returns to the first reason.
  const choose = (next: AfterSaleReason) => {
    if (reasonCodeOf(next) === reasonCode) return;
    setReason(next);
    setAmount(undefined);
  };
  // Serves both as the limit handed to the check on submission and as the maximum named below the
  // input, so the two agree.
  const remainingCents = customerRemainingRefundAmountCents(order);
  const submission = useAction(
    async () => {
      // The checks run from the reason to the preview to the amount, because each needs the one
      // before it. Each failing check shows its message and ends the run before anything is sent.
      if (!reasonCode) return CorvaneToast.show('请选择具体的技师原因');
      if (!preview) return CorvaneToast.show('请先完成退款金额试算');
      // Gives either an error text for the customer or the amount in cents, which goes into the
      // application below.
      const requested = customerRequestedRefund(preview, remainingCents, amountText);
      if (requested.error) return CorvaneToast.show(requested.error);
      // Time may have passed since the preview was shown, so it is calculated again right before
      // sending. This has to come before `applyForRefund`: afterwards the customer could no longer
      // decide about a changed amount.
      const current = await providers.refresh(previewProvider);
      // If the customer saw 5000 cents and the new calculation says 4500, nothing is sent and they
      // have to submit again. The comparison covers the whole preview, so a changed fee stops it
      // too, even with an equal refund.
      if (!isSamePreview(current, preview)) return CorvaneToast.show('退款金额已更新，请确认后再次提交');
      const application = {
        reasonCode,
        reasonText: description,
        requestedRefundAmountCents: requested.cents,
      };
      // Both ids are undefined for a first application. `revisedId` continues an existing one,
      // while `previousId` refers to one that has ended.
      const afterSale = await applyForRefund(providers, {
        orderId: order.id,
        application,
        revisedId: revised?.id,
        previousId: previous?.id,
      });
      // The message depends on `close` reporting success, so it isn't shown when this call didn't
      // close the page.
      if (route.close(afterSale.id)) CorvaneToast.success(successText(afterSale, revised !== undefined));
    },
    showOrderFailure,
    {
      // Also where only the refund couldn't be calculated again, before anything was sent.
      tellsElsewhere: '售后申请可能未提交，请返回订单查看',
      // An overtaken run carries the result of the one that got ahead of it. Closing with that id
      // gives the opener the same kind of answer as an ordinary success; other failures leave the
      // page open with the input intact.
      onFailure(error) {
        if (error instanceof OvertakenRun) route.close((error.result as CustomerOrderAfterSaleModel).id);
      },
    },
  );

  // Also by an application that was sent before the page was left and opened again.
  const isLocked = useValue(customerOrderChanges({ orderId: order.id })) !== undefined || submission.isBusy;
  // The branches for the refund are tried in order. Loading comes first, so an older preview isn't
  // offered while a new one is calculated, and the submit button is disabled for the same time. An
  // error comes before the missing preview, so a failed calculation isn't mistaken for a reason
  // that hasn't been chosen.
  return (
    <CorvanePage
      appBar={<CorvaneAppBar title={titleOf(order, revised)} />}
      className={orderPageStyles.sections}
      bottomBar={
        <CorvaneBottomButton
          label={revised ? '再次提交协商' : '提交售后申请'}
          loading={isLocked}
          onPressed={preview && !loading ? submission.run : undefined}
        />
      }
    >
      <AfterSaleOrderCard order={order} />
      <AfterSaleReasonCard
        isEnRoute={order.status === 'EN_ROUTE'}
        reason={reason}
        onChanged={isLocked ? undefined : choose}
      />
      <CorvaneOrderDetailGroup title={preview?.amountEditable ? '期望退款' : '退款金额'}>
        {loading ? (
          <div className={styles.calculating}>
            <CorvaneLinearProgress height={4} />
            <CorvaneText variant="secondary">正在按订单规则试算退款金额…</CorvaneText>
          </div>
        ) : error !== undefined ? (
          <>
            <CorvaneText as="p" variant="body" color="error">
              退款试算失败：{orderFailureText(error)}
            </CorvaneText>
            <CorvaneButton
              type="text"
              size="small"
              label="重新试算"
              className={styles.retry}
              onPressed={() => providers.invalidate(previewProvider)}
            />
          </>
        ) : !preview ? (
          <CorvaneText as="p" variant="secondary">
            请先选择售后原因，系统将自动试算退款金额。
          </CorvaneText>
        ) : preview.amountEditable ? (
          <CorvaneInput
            value={amountText}
            onChanged={(text) => setAmount({ text, preview: JSON.stringify(preview) })}
            prefix="¥ "
            keyboardType="decimal"
            semanticLabel="期望退款"
            enabled={!isLocked}
            className={styles.amount}
            helper={`最高可申请 ${yuanText(remainingCents)}，请先与技师协商退款方案。`}
          />
        ) : (
          <CalculatedRefund order={order} preview={preview} />
        )}
      </CorvaneOrderDetailGroup>
      <CorvaneOrderDetailGroup title="补充说明（选填）">
        <CorvaneTextarea
          value={description}
          onChanged={setDescription}
          hint="请输入具体情况，便于我们更快处理"
          backgroundColor="background"
          maxLength={500}
          minLines={3}
          maxLines={6}
          enabled={!isLocked}
        />
      </CorvaneOrderDetailGroup>
      <CorvaneSurfaceCard padding={16}>
        <CorvaneText as="h2" variant="body" className={styles.noteTitle}>
          提交后如何处理
        </CorvaneText>
        <CorvaneText as="p" variant="secondary">
          {`技师同意后将发起退款。${refundConsequence(revised?.orderStatusSnapshot ?? order.status)}如双方未达成一致，你可以申请平台介入。`}
        </CorvaneText>
      </CorvaneSurfaceCard>
    </CorvanePage>
  );
}

function titleOf(order: FulfillmentOrderModel, revised: CustomerOrderAfterSaleModel | undefined) {
  // A revision is named first, so it keeps its title even when part of the order has been refunded
  // already.
  if (revised) return '修改方案';
  return order.succeededRefundAmountCents > 0 ? '再次申请售后' : '申请售后';
}

function successText({ status }: CustomerOrderAfterSaleModel, isRevision: boolean) {
  // A case with the platform doesn't wait for the technician, so it is told apart before the
  // messages that promise their answer.
  if (status === 'UNDER_REVIEW') return '售后情况已提交，等待平台处理';
  // The first try had arrived, and was answered before anybody here knew of it.
  if (!['SUBMITTED', 'WAITING_WORKER'].includes(status)) return '售后申请已提交';
  return isRevision ? '修改后的方案已提交，等待技师再次处理' : '售后申请已提交，等待技师处理';
}

type Preview = CustomerOrderAfterSaleRefundPreviewModel | undefined;
/**
 * Compares by content, since a refreshed preview may be a new object with equal values. Two
 * missing previews count as equal.
 */
const isSamePreview = (one: Preview, other: Preview) => JSON.stringify(one) === JSON.stringify(other);

/**
 * A revision starts from the amount asked for last time, but only under the same reason. If 3000
 * cents were requested for `OTHER` and the preview for `OTHER` says 5000, it proposes 3000; under
 * `WORKER_NO_SHOW` it proposes that preview's own amount.
 */
function proposedAmount(preview: Preview, revised: CustomerOrderAfterSaleModel | undefined) {
  const cents =
    revised && revised.reasonCode === preview?.reasonCode
      ? revised.requestedRefundAmountCents
      : preview?.refundAmountCents;
  // Tests for `undefined` and not for falsiness, so a refund of 0 is still written out, while a
  // missing preview leaves the field empty.
  return cents === undefined ? '' : yuanFigures(cents);
}
