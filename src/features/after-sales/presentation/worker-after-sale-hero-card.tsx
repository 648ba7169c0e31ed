/*
 * Draws the top card of a technician's after-sale: a label and hint for its status, the platform's
 * note if there is one, the money at stake, and a countdown once the technician has refused.
 * Everything is worked out from the `afterSale` prop at each render; the card keeps no state of
 * its own. An unreachable-fee case is tested first, both for the hint and for the amounts, and
 * takes its wording and figures from `UnreachableFeePresentation`. Other cases go by `status`,
 * through `hintOf` for the sentence and `Compensation` for the money.
 */
import type { CSSProperties } from 'react';
import type { WorkerAfterSaleModel } from '#api/worker-after-sales-models.ts';
import { lookupTable } from '#runtime/lookup-table.ts';
import { yuanText } from '#shared/format/money.ts';
import { corvaneStatusToneColors } from '#shared/ui/status/status-tone.ts';
import { CorvaneInsetDivider } from '#shared/ui/surfaces/corvane-divider.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvanePriceText } from '#shared/ui/text/corvane-price-text.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { cssColor } from '#shared/ui/theme/color.ts';
import { CorvaneCountdownTimer } from '#shared/ui/timers/corvane-countdown-timer.tsx';
import { isUnreachableFeeCase, UnreachableFeePresentation } from '../domain/unreachable-fee-presentation.ts';
import { workerAfterSaleDisplayLabel, workerAfterSaleStatus } from '../domain/worker-after-sale-format.ts';
import { FeeRow } from './fee-row.tsx';
import { UnreachableFeeAmounts } from './unreachable-fee-amounts.tsx';
import styles from './worker-after-sale-hero-card.module.css';

/** How an after-sale stands for its technician, and what they get in the end. */
export function WorkerAfterSaleHeroCard({ afterSale }: { afterSale: WorkerAfterSaleModel }) {
  const { status, reasonCode, customerActionDeadlineAt } = afterSale;
  const { background, foreground } = corvaneStatusToneColors[workerAfterSaleStatus(status).tone];
  // The cast is needed because `CSSProperties` doesn't know custom properties such as `--ground`;
  // the names must match those the stylesheet reads.
  const colors = { '--ground': cssColor(background), '--ink': cssColor(foreground) } as CSSProperties;
  // A note of nothing but spaces trims to an empty string, so the paragraph is left out just as it
  // is for a missing note.
  const adminNote = afterSale.adminNote?.trim();
  // This goes into `data-uncharged` even when the fee case below takes the drawing over. React
  // writes the attribute as "true" or "false", so it is present either way and a style has to
  // match its value.
  const isUncharged = status === 'PREPARING' && reasonCode === 'CUSTOMER_UNREACHABLE';
  return (
    <CorvaneSurfaceCard padding={16} testId="worker-after-sale-hero">
      <div className={styles.hero} style={colors}>
        <header className={styles.headline}>
          <CorvaneText as="h2" variant="pageTitle" className={styles.title}>
            {workerAfterSaleDisplayLabel(afterSale)}
          </CorvaneText>
          <CorvaneText as="p" variant="body" color="textSecondary">
            {hintOf(afterSale)}
          </CorvaneText>
        </header>
        {adminNote && (
          <CorvaneText as="p" variant="body" className={styles.note}>
            平台说明：{adminNote}
          </CorvaneText>
        )}
        <div className={styles.amounts} data-uncharged={isUncharged}>
          {isUnreachableFeeCase(afterSale) ? (
            <UnreachableFeeAmounts presentation={UnreachableFeePresentation.worker(afterSale)} worker />
          ) : isUncharged ? (
            <CorvaneText variant="body">当前尚未产生退款</CorvaneText>
          ) : (
            <Compensation afterSale={afterSale} />
          )}
        </div>
        {status === 'WORKER_REJECTED' && customerActionDeadlineAt && (
          <div className={styles.note}>
            <CorvaneCountdownTimer
              deadline={customerActionDeadlineAt}
              prefix="等待用户处理"
              semanticLabel="等待用户处理剩余时间"
              keepPrefixWhenExpired
            />
          </div>
        )}
      </div>
    </CorvaneSurfaceCard>
  );
}

/** What the technician gets once the refund is through. */
function Compensation({ afterSale: { status, workerCompensation } }: { afterSale: WorkerAfterSaleModel }) {
  // These two statuses return before `workerCompensation` is looked at, so a sum still held by the
  // model is not shown for an after-sale that ended without a refund.
  const hasEnded = ['CLOSED', 'REJECTED'].includes(status);
  if (hasEnded) return <CorvaneText variant="secondary">本次未执行补偿</CorvaneText>;
  // Changes the heading alone: the sums come from the same field before and after approval.
  // `REFUND_FAILED` counts as final too, because the approved amount stands even though the
  // payment didn't go through.
  const isFinal = ['APPROVED', 'REFUNDING', 'REFUNDED', 'REFUND_FAILED'].includes(status);
  return (
    <>
      <CorvaneText variant="secondary">{isFinal ? '核定补偿' : '预计补偿'}</CorvaneText>
      {workerCompensation ? (
        <>
          <CorvanePriceText amountCents={workerCompensation.totalCents} size="prominent" />
          <CorvaneInsetDivider verticalPadding={4} />
          <FeeRow label="服务费" value={yuanText(workerCompensation.serviceCents)} />
          <FeeRow label="出行费" value={yuanText(workerCompensation.fareCents)} />
          <CorvaneText variant="secondary">以上为退款后你可得的金额，实际到账以结算为准。</CorvaneText>
        </>
      ) : (
        <CorvaneText variant="body">补偿金额待确认</CorvaneText>
      )}
    </>
  );
}

const refundUnderWay = '退款申请已同意，正在按原支付渠道处理。';

/**
 * `CLOSED` has no entry on purpose of the fallback in `hintOf`, which also catches a status this
 * table doesn't know.
 */
const hints = lookupTable({
  PREPARING: '你正在按规则联系客户。恢复联系后结束处理；等待结束后可提交现场凭证。',
  WAITING_CUSTOMER: '申请已提交，等待用户确认；同意后开始退款，拒绝后可申请平台审核。你也可以撤回申请。',
  CUSTOMER_REJECTED: '客人已拒绝取消方案，尚未退款。你可以申请平台审核或撤回申请。',
  WAITING_WORKER: '请核对退款金额和用户说明，再决定是否同意。',
  WORKER_REJECTED: '你已拒绝退款，正在等待用户继续协商或申请平台介入。',
  UNDER_REVIEW: '用户已申请平台介入，请等待平台审核。',
  SUBMITTED: '用户已提交申请，请尽快与用户沟通处理。',
  APPROVED: refundUnderWay,
  REFUNDING: refundUnderWay,
  REFUNDED: '退款已经完成。',
  REJECTED: '平台未同意本次售后申请。',
  REFUND_FAILED: '退款渠道处理失败，平台会继续跟进。',
});

/**
 * The checks run from the most particular to the most general. The table knows nothing but the
 * status, so each case whose text also depends on the reason or the person must return before the
 * lookup.
 */
function hintOf(afterSale: WorkerAfterSaleModel) {
  const { status, initiatorType, closeReason } = afterSale;
  if (isUnreachableFeeCase(afterSale)) {
    return UnreachableFeePresentation.worker(afterSale).hint({ worker: true });
  }
  // The table's text for `UNDER_REVIEW` says that the customer called in the platform, which would
  // be untrue when the technician started the after-sale.
  if (status === 'UNDER_REVIEW' && initiatorType === 'WORKER') {
    return '你已提交取消订单申请，请等待平台审核；误操作可在审核前撤回。';
  }
  // Any other reason for closing falls through to the general sentence at the end.
  if (status === 'CLOSED' && closeReason === 'WORKER_WITHDREW') {
    return '你已撤回取消订单申请。请到订单详情查看履约状态。';
  }
  return hints[status] ?? '本次售后流程已经结束。';
}
