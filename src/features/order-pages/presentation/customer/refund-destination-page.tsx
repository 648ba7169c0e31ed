/*
 * Shows what became of the money refunded on one order, from a summary built out of the order's
 * total and its refunds. Without a summary there is only an empty state. Otherwise a summary card
 * comes first, followed by the progress of a single refund or by a list when there are several.
 * Wording, tones and icons come from two tables, one keyed by the status of a refund and one by
 * the stage of its progress. Nothing is fetched here: the page draws only on the order it is
 * given.
 */
import type { FulfillmentOrderModel, FulfillmentOrderRefundModel } from '#api/fulfillment-order-models.ts';
import { orderRefunds } from '#features/orders/domain/customer-after-sale-policy.ts';
import {
  RefundDestinationSummary,
  type RefundFlowStage,
  type RefundProgressStep,
  refundProgressSteps,
} from '#features/orders/domain/refund-destination-summary.ts';
import { lookupTable } from '#runtime/lookup-table.ts';
import { exactTimeText } from '#shared/format/dates.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import type { IconName } from '#shared/ui/icons/icon-shapes.ts';
import {
  CorvaneOrderAmountDivider,
  CorvaneOrderDetailGroup,
  CorvaneOrderDetailRow,
} from '#shared/ui/orders/corvane-order-detail.tsx';
import orderPageStyles from '#shared/ui/orders/order-page.module.css';
import { CorvaneRefundDesign } from '#shared/ui/payment/corvane-refund-design.ts';
import { CorvaneRefundHeader } from '#shared/ui/payment/corvane-refund-header.tsx';
import { CorvaneEmpty } from '#shared/ui/states/corvane-empty.tsx';
import { CorvaneStatusText } from '#shared/ui/status/corvane-status-text.tsx';
import type { CorvaneStatusTone } from '#shared/ui/status/status-tone.ts';
import { CorvaneInsetDivider } from '#shared/ui/surfaces/corvane-divider.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvanePriceText } from '#shared/ui/text/corvane-price-text.tsx';
import { CorvaneSelectableText, CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { FitWidth } from '#shared/ui/text/fit-width.tsx';
import styles from './refund-destination-page.module.css';

/** Where the money of an order's refunds went, as it was known when the page opened. */
export function RefundDestinationPage({ order }: { order: FulfillmentOrderModel }) {
  const summary = RefundDestinationSummary.from(order.amount.totalCents, orderRefunds(order));
  // Taking the first two is enough to choose the layout: a second refund means the list, a first
  // one alone means the step-by-step progress. Without a summary both are undefined.
  const [only, second] = summary?.refunds ?? [];
  return (
    <CorvanePage
      appBar={<CorvaneAppBar title="钱款去向" />}
      backgroundColor={CorvaneRefundDesign.background}
      className={orderPageStyles.sections}
    >
      {!summary && <CorvaneEmpty fullPage type="records" title="暂无退款记录" />}
      {summary && <RefundSummaryCard summary={summary} />}
      {summary &&
        only &&
        (second ? <RefundRecordsCard summary={summary} /> : <RefundFlowCard refund={only} />)}
      {summary && (
        <CorvaneSurfaceCard padding={16}>
          <CorvaneText as="p" variant="secondary">
            退款成功后，实际到账时间以原支付渠道和银行处理进度为准。
          </CorvaneText>
        </CorvaneSurfaceCard>
      )}
    </CorvanePage>
  );
}

/**
 * The title and subtitle serve the header of the summary card, the label serves a row in the list,
 * and the tone serves both.
 */
interface RefundPresentation {
  readonly title: string;
  readonly subtitle: string;
  readonly tone: CorvaneStatusTone;
  readonly icon: IconName;
  /** In the list of several refunds. */
  readonly label: string;
}

/**
 * Holds only the statuses in which a refund has come to a result. Any other status is worded as
 * still under way by the function below, so a new final status needs an entry here or it will read
 * as pending.
 */
const presentations = lookupTable<RefundPresentation>({
  SUCCEEDED: {
    title: '已原路退回',
    subtitle: '款项已原路退回，请在原支付账户查看',
    tone: 'info',
    icon: 'wallet',
    label: '退款成功',
  },
  FAILED: {
    title: '退款未完成',
    subtitle: '渠道暂未完成退款，平台会继续处理',
    tone: 'danger',
    icon: 'error',
    label: '退款失败',
  },
  CLOSED: {
    title: '退款已关闭',
    subtitle: '本次退款流程已关闭',
    tone: 'neutral',
    icon: 'failure',
    label: '已关闭',
  },
});

/**
 * Takes a plain string, so a status unknown to this app still gets a text. Being told that the
 * refund is running, and that nothing has to be repeated, is the fallback.
 */
const refundPresentation = (status: string): RefundPresentation =>
  presentations[status] ?? {
    title: '正在原路退回',
    subtitle: '退款申请已提交，到账前无需重复操作',
    tone: 'warning',
    icon: 'sync',
    label: '退款中',
  };

/**
 * Speaks for all refunds together. The amount is labelled as refunded as soon as one has
 * succeeded, even if the overall status is something else, and the completion row appears only
 * when there is a time to show.
 */
function RefundSummaryCard({ summary }: { summary: RefundDestinationSummary }) {
  const { status, fullyRefunded, anySucceeded, amountCents, latestCompletion, refunds } = summary;
  // The label is split off because the rest is spread into the header, which has its own set of
  // props; the label is meant for the list of records.
  const { label: _, ...header } = refundPresentation(status);
  // Success alone doesn't mean that everything came back: after a partial refund the header keeps
  // its usual title. With both conditions met, the title spread last replaces the one from the
  // table.
  const isAllBack = status === 'SUCCEEDED' && fullyRefunded;
  return (
    <CorvaneSurfaceCard padding={16} testId="refund-summary-card">
      <CorvaneRefundHeader {...header} {...(isAllBack && { title: '已全部原路退回' })} />
      <CorvaneText as="div" variant="secondary" className={styles.amountLabel}>
        {anySucceeded ? '已退金额' : '退款金额'}
      </CorvaneText>
      <CorvanePriceText amountCents={amountCents} size="display" color="onSurface" />
      <CorvaneInsetDivider verticalPadding={12} />
      <CorvaneOrderDetailRow label="退款方式" value="原路退回至原支付账户" />
      {latestCompletion && (
        <CorvaneOrderDetailRow
          label={refunds.length > 1 ? '最近退款完成' : '完成时间'}
          value={exactTimeText(latestCompletion)}
        />
      )}
    </CorvaneSurfaceCard>
  );
}

/**
 * Each step is keyed by its stage, which requires that a stage occurs at most once in the steps of
 * a refund.
 */
const RefundFlowCard = ({ refund }: { refund: FulfillmentOrderRefundModel }) => (
  <CorvaneOrderDetailGroup title="退款进度">
    <ol className={styles.steps}>
      {refundProgressSteps(refund).map((step) => (
        <RefundFlowStep key={step.stage} step={step} />
      ))}
    </ol>
  </CorvaneOrderDetailGroup>
);

/**
 * Several stages share a state, and the state alone decides the marker. A closed refund is drawn
 * like a failed one but has no explaining text. The record type makes the compiler ask for an
 * entry when a stage is added.
 */
const stages: Readonly<
  Record<RefundFlowStage, { state: 'complete' | 'processing' | 'failed'; title: string; text?: string }>
> = {
  submitted: { state: 'complete', title: '已提交退款', text: '退款申请已提交至支付渠道' },
  processing: { state: 'processing', title: '渠道处理中', text: '通常会在原支付渠道的处理时效内完成' },
  channelCompleted: { state: 'complete', title: '渠道处理完成', text: '支付渠道已完成退款处理' },
  returned: { state: 'complete', title: '已原路退回', text: '款项已按原支付路径退回' },
  failed: { state: 'failed', title: '渠道处理未完成', text: '平台将继续处理，请稍后查看' },
  closed: { state: 'failed', title: '退款流程已关闭' },
};

/**
 * The literal types kept by the const assertion let these names pass as icon names without a cast.
 */
const stateIcons = { complete: 'check', processing: 'clock', failed: 'close' } as const;

/**
 * A step may lack a time or a text, and each line is left out on its own. The state is also set as
 * a data attribute, where the style sheet can pick it up.
 */
function RefundFlowStep({ step: { stage, at } }: { step: RefundProgressStep }) {
  const { state, title, text } = stages[stage];
  return (
    <li className={styles.step} data-state={state}>
      <span className={styles.marker}>
        <CorvaneIcon icon={stateIcons[state]} size={14} />
      </span>
      <div className={styles.stepTitle}>{title}</div>
      {at && <div className={styles.stepText}>{exactTimeText(at)}</div>}
      {text && <div className={styles.stepText}>{text}</div>}
    </li>
  );
}

/**
 * Numbers count down while the list goes on: of three refunds the first row is number 3, then 2,
 * then 1. This fits a list that starts with the newest, so a change of its order would also change
 * which refund is called the first. A divider precedes each row but the top one.
 */
const RefundRecordsCard = ({ summary: { refunds } }: { summary: RefundDestinationSummary }) => (
  <CorvaneOrderDetailGroup title="退款记录">
    {refunds.map((refund, place) => (
      <div key={refund.refundNo}>
        {place > 0 && <CorvaneOrderAmountDivider />}
        <RefundRecordRow refund={refund} number={refunds.length - place} />
      </div>
    ))}
  </CorvaneOrderDetailGroup>
);

/**
 * Wording and tone come from this refund's own status, not from the overall one, so rows can
 * differ from the summary card above them.
 */
function RefundRecordRow({ refund, number }: { refund: FulfillmentOrderRefundModel; number: number }) {
  const { label, tone } = refundPresentation(refund.status);
  // A refund that hasn't been completed shows when it was requested; if neither time is known the
  // line is left out.
  const time = refund.completedAt ?? refund.requestedAt;
  return (
    <div className={styles.record}>
      <div className={styles.recordHeader}>
        <span>第 {number} 笔</span>
        <CorvaneStatusText text={label} tone={tone} />
      </div>
      <FitWidth>
        <CorvanePriceText amountCents={refund.amountCents} color="onSurface" />
      </FitWidth>
      {time && <CorvaneText variant="secondary">{exactTimeText(time)}</CorvaneText>}
      <CorvaneSelectableText variant="secondary">{refund.refundNo}</CorvaneSelectableText>
    </div>
  );
}
