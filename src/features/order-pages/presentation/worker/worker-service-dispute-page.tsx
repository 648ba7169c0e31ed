/*
 * Lets the technician ask to cancel a visit, naming which side is the cause and describing what
 * happened. The chosen side selects a preview of the amounts, which is shown in the summary and
 * quoted again in the confirmation question. Sending therefore waits until that preview has
 * loaded, then goes through a visit step that checks the text, asks, submits and reports the
 * outcome. While a change to this order is under way, the choice, the text field and the button
 * are held back.
 */
import { useState } from 'react';
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import type { DisputeResponsibility } from '#api/worker-orders-api.ts';
import type { WorkerServiceDisputeRefundPreviewModel } from '#api/worker-orders-models.ts';
import { FeeRow } from '#features/after-sales/views.ts';
import { workerOrderChanges } from '#features/orders/providers.ts';
import { lookupTable } from '#runtime/lookup-table.ts';
import { type AsyncValue, useProviders, useValue } from '#runtime/providers/index.ts';
import { yuanText } from '#shared/format/money.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvaneBottomButton } from '#shared/ui/bars/corvane-bottom-action-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { ChoiceTile, ChoiceTiles } from '#shared/ui/forms/choice-tiles.tsx';
import { CorvaneTextarea } from '#shared/ui/forms/corvane-textarea.tsx';
import orderPageStyles from '#shared/ui/orders/order-page.module.css';
import { CorvaneCircularProgress } from '#shared/ui/states/corvane-circular-progress.tsx';
import { CorvaneInsetDivider } from '#shared/ui/surfaces/corvane-divider.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvanePriceText } from '#shared/ui/text/corvane-price-text.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { submitDispute, workerDisputePreviewProvider } from '../../application/worker-dispute.ts';
import { FlowHeading } from './flow-heading.tsx';
import { useVisitStep } from './use-visit-step.ts';
import styles from './worker-service-dispute-page.module.css';

/**
 * Everything that differs between the two sides: the value that is sent, and the texts that
 * explain it before and during confirmation.
 */
interface Responsibility {
  readonly value: DisputeResponsibility;
  readonly label: string;
  readonly explanation: string;
  readonly example: string;
  /** What the technician agrees to by sending it. */
  readonly consequence: (amounts: WorkerServiceDisputeRefundPreviewModel) => string;
}

/**
 * An unknown amount reads as still to be worked out, while 0 is a real amount and is formatted as
 * money. Testing for falsiness instead would mix up the two.
 */
const amountText = (cents: number | undefined) => (cents === undefined ? '待核算' : yuanText(cents));

/**
 * Both sides are module constants, so the state can hold the object itself and a tile finds out
 * whether it is selected with `===`. Building them inside the component would break that
 * comparison on the next render.
 */
const customerSide: Responsibility = {
  value: 'CUSTOMER',
  label: '客人原因',
  explanation: '客户拒绝服务、临时取消或双方无法达成服务约定',
  example: '例如：客户临时取消服务，双方已当面确认',
  // Either compensation may be undefined, hence `amountText` for each by itself: one can show a
  // sum while the other is still pending.
  consequence: ({ compensationServiceCents, compensationFareCents }) =>
    `预计补偿：服务费 ${amountText(compensationServiceCents)}，出行费 ${amountText(compensationFareCents)}。提交后等待客人确认，同意后开始退款；拒绝后可申请平台审核。`,
};
const workerSide: Responsibility = {
  value: 'WORKER',
  label: '技师原因',
  explanation: '技师自身原因导致无法继续提供本次服务',
  example: '技师临时取消服务，双方已当面确认',
  // Quotes what goes back to the customer, not a compensation, so it reads a different field of
  // the same preview.
  consequence: ({ refundAmountCents }) =>
    `确认因你的原因无法服务，将退回用户剩余服务费和出行费，共 ${yuanText(refundAmountCents)}，客人确认后开始退款。`,
};

interface WorkerServiceDisputePageProps {
  order: FulfillmentOrderModel;
  onTaken: () => void;
}

/** Breaks a visit off at the door. What it means for both sides stands there before. */
export function WorkerServiceDisputePage({ order, onTaken }: WorkerServiceDisputePageProps) {
  const providers = useProviders();
  const [side, setSide] = useState(customerSide);
  // Outlives a change of side: switching swaps the hint and the explanation, but keeps what was
  // already typed.
  const [reasonText, setReasonText] = useState('');
  // Changes are looked up by order id, and undefined means that none is running. A change to the
  // same order begun elsewhere would lock this form too.
  const isSending = useValue(workerOrderChanges({ orderId: order.id })) !== undefined;
  // The side is part of the key, so choosing the other one watches another preview. The retry
  // button invalidates exactly the one on display.
  const previewProvider = workerDisputePreviewProvider({ orderId: order.id, responsibility: side.value });
  const preview = useValue(previewProvider);
  const { value: amounts } = preview;
  // Returning a string refuses the step with that message; returning an object describes the
  // question, the sending and the closing text. The parameter hides the outer `amounts`, which may
  // be undefined: `run` hands over the loaded ones, so the question can quote them.
  const dispute = useVisitStep(
    (amounts: WorkerServiceDisputeRefundPreviewModel) => {
      // Trimmed before it is measured, and sent in that form. Three blanks and one character count
      // as 1 and are refused; two characters are enough.
      const account = reasonText.trim();
      if (account.length < 2) return '请填写现场争议情况';
      return {
        question: {
          title: '确认提交取消申请？',
          message: side.consequence(amounts),
          confirmLabel: '确认提交',
        },
        send: () =>
          submitDispute(providers, { orderId: order.id, responsibility: side.value, reasonText: account }),
        // The text depends on the status that comes back. One that `outcomes` doesn't list gets
        // the general message, so a new status still ends with feedback.
        doneText: ({ status }) => outcomes[status] ?? '取消订单申请已提交',
      };
    },
    { onTaken },
  );
  // The button has no handler while the preview loads or lacks a value. Nobody can agree to
  // consequences whose amounts aren't there yet.
  return (
    <CorvanePage
      appBar={<CorvaneAppBar title="取消订单（客户/技师）" />}
      className={orderPageStyles.sections}
      bottomBar={
        <CorvaneBottomButton
          label="确认提交"
          loading={isSending}
          onPressed={amounts && !preview.loading ? () => void dispute.run(amounts) : undefined}
        />
      }
    >
      <CorvaneSurfaceCard padding={16} className={styles.section}>
        <ChoiceTiles columns={[2, 1]} minWidth={260}>
          {[customerSide, workerSide].map((choice) => (
            <ChoiceTile
              key={choice.value}
              selected={choice === side}
              onPressed={isSending ? undefined : () => setSide(choice)}
              className={styles.side}
            >
              {choice.label}
            </ChoiceTile>
          ))}
        </ChoiceTiles>
        <CorvaneText as="p" variant="secondary">
          {side.explanation}
        </CorvaneText>
        <CompensationSummary preview={preview} onRetry={() => providers.invalidate(previewProvider)} />
      </CorvaneSurfaceCard>
      <CorvaneSurfaceCard padding={16} className={styles.section}>
        <FlowHeading title="现场情况" text="请只描述客观事实，便于平台后续核实。" />
        <CorvaneTextarea
          value={reasonText}
          onChanged={setReasonText}
          hint={side.example}
          maxLength={1000}
          minLines={4}
          maxLines={7}
          enabled={!isSending}
        />
      </CorvaneSurfaceCard>
    </CorvanePage>
  );
}

interface CompensationSummaryProps {
  preview: AsyncValue<WorkerServiceDisputeRefundPreviewModel>;
  onRetry: () => void;
}

/** What the technician would get for having come. */
function CompensationSummary({ preview, onRetry }: CompensationSummaryProps) {
  const { value, loading } = preview;
  // Asked before the value, so a recalculation shows the spinner even where an earlier result is
  // still held.
  if (loading) {
    return (
      <div className={styles.summary} data-waiting="true">
        <CorvaneCircularProgress size={18} />
        <CorvaneText variant="body">正在计算预计补偿…</CorvaneText>
      </div>
    );
  }
  // Not loading and still no value means that the calculation failed. The submit button stays off
  // in this state, which makes the retry the way forward.
  if (!value) {
    return (
      <div className={styles.summary} data-waiting="true">
        <CorvaneText variant="body">预计补偿加载失败</CorvaneText>
        <CorvaneButton type="text" size="small" label="重新计算" onPressed={onRetry} />
      </div>
    );
  }
  // The total needs both parts: 8000 and 1500 cents give 9500, but 8000 and undefined show the
  // pending text, since a partial sum would look final. The rows below still show the part that is
  // known.
  const { compensationServiceCents: serviceCents, compensationFareCents: fareCents } = value;
  return (
    <div className={styles.summary}>
      <div className={styles.total}>
        <CorvaneText variant="itemTitle">预计补偿</CorvaneText>
        {serviceCents === undefined || fareCents === undefined ? (
          <CorvaneText variant="itemTitle">待核算</CorvaneText>
        ) : (
          <CorvanePriceText amountCents={serviceCents + fareCents} size="compact" />
        )}
      </div>
      <CorvaneInsetDivider />
      <FeeRow label="服务费" value={amountText(serviceCents)} />
      <FeeRow label="出行费" value={amountText(fareCents)} />
      <CorvaneText variant="secondary">服务费按订单分成计算，实际补偿以最终处理结果为准。</CorvaneText>
    </div>
  );
}

/**
 * Stands below the component that uses it, which works because `doneText` reads it after a
 * submission, long after the module has been evaluated.
 */
const outcomes = lookupTable({
  WAITING_CUSTOMER: '已提交，等待客人确认',
  REFUNDING: '退款已发起',
  REFUNDED: '退款成功',
});
