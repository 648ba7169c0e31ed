/*
 * Lists what has happened in an after-sale, newest first, beneath headings that appear when there
 * is something to show. A fee case that is past `PREPARING` gets its own record with the deduction
 * of each round; otherwise the rounds before the current one are shown in full. The technician's
 * own answers follow in both cases, with their photos. The texts come from lookup tables with a
 * fallback for unknown values, and each thumbnail fetches its photo through a provider of its own.
 */
import type {
  WorkerAfterSaleModel,
  WorkerAfterSaleResponseModel,
  WorkerAfterSaleRevisionModel,
} from '#api/worker-after-sales-models.ts';
import { lookupTable } from '#runtime/lookup-table.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useValue } from '#runtime/providers/index.ts';
import { dateTimeText } from '#shared/format/dates.ts';
import { yuanText } from '#shared/format/money.ts';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { CorvaneImageViewer } from '#shared/ui/gallery/corvane-image-viewer.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { CorvaneImage } from '#shared/ui/images/corvane-image.tsx';
import { CorvaneOrderDetailGroup, CorvaneOrderDetailRow } from '#shared/ui/orders/corvane-order-detail.tsx';
import { CorvaneCircularProgress } from '#shared/ui/states/corvane-circular-progress.tsx';
import { CorvaneDividedRows } from '#shared/ui/surfaces/corvane-divided-rows.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { workerAfterSaleEvidenceProvider } from '../application/worker-after-sales.ts';
import { workerAfterSaleReasonLabel } from '../domain/after-sale-reason-label.ts';
import { isUnreachableFeeCase, UnreachableFeePresentation } from '../domain/unreachable-fee-presentation.ts';
import { workerAfterSaleDisplayLabel } from '../domain/worker-after-sale-format.ts';
import styles from './worker-after-sale-story.module.css';

/** How it came to the plan that stands now, and what the technician said to it. */
export function WorkerAfterSaleStory({ afterSale }: { afterSale: WorkerAfterSaleModel }) {
  // The answers are numbered before they are reversed, so the index used as key counts from the
  // oldest. With two answers on screen the keys run 1, 0; a third adds key 2 at the top and the
  // others keep theirs. Reversing first would shift every key with each new answer.
  const { id, status, negotiationHistory, workerResponses } = afterSale;
  // While the technician is still waiting for the customer, a fee case is treated like an ordinary
  // one here.
  const isFee = isUnreachableFeeCase(afterSale) && status !== 'PREPARING';
  // The last entry is the round that stands now, so it isn't history yet. Rounds 1, 2, 3 give 2,
  // 1; a single round gives an empty list, and the group is left out. `slice` makes a copy, which
  // keeps `reverse` from turning round the model's own array. This relies on the history being
  // ordered from oldest to newest.
  const earlierRounds = negotiationHistory.slice(0, -1).reverse();
  return (
    <>
      {isFee && <FeeStory afterSale={afterSale} />}
      {!isFee && earlierRounds.length > 0 && (
        <CorvaneOrderDetailGroup title="历史协商">
          <CorvaneDividedRows indent={0} endIndent={0}>
            {earlierRounds.map((round) => (
              <NegotiationRound key={round.roundNo} round={round} />
            ))}
          </CorvaneDividedRows>
        </CorvaneOrderDetailGroup>
      )}
      {workerResponses.length > 0 && (
        <CorvaneOrderDetailGroup title="我的处理记录">
          <CorvaneDividedRows indent={0} endIndent={0}>
            {workerResponses
              .map((response, place) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: answers are only ever added
                <Response key={place} afterSaleId={id} response={response} />
              ))
              .reverse()}
          </CorvaneDividedRows>
        </CorvaneOrderDetailGroup>
      )}
    </>
  );
}

/**
 * Unlike the ordinary history, this includes the current round, because each row here is a step
 * taken and not a plan that was replaced. The list is copied before `reverse`, which works in
 * place.
 */
function FeeStory({ afterSale }: { afterSale: WorkerAfterSaleModel }) {
  const { reviewedAt, negotiationHistory, order } = afterSale;
  const { approved } = UnreachableFeePresentation.worker(afterSale);
  // Rounds store the refund asked for, while the row shows the deduction, which is the rest of
  // what was paid. With 10000 cents paid and 7000 to be refunded it is 3000. The result is held
  // between zero and the sum paid: a refund of 12000 would give -2000 and is shown as 0.
  const feeText = (refundCents: number) =>
    yuanText(Math.min(Math.max(0, order.paidTotalCents - refundCents), order.paidTotalCents));
  return (
    <CorvaneOrderDetailGroup title="处理记录">
      <CorvaneOrderDetailRow label="当前进度" value={workerAfterSaleDisplayLabel(afterSale)} />
      {reviewedAt && (
        <CorvaneOrderDetailRow
          label={approved ? '平台通过扣费方案' : '平台审核'}
          value={dateTimeText(reviewedAt)}
        />
      )}
      {[...negotiationHistory].reverse().map(({ roundNo, requestedRefundAmountCents, createdAt }) => (
        <CorvaneOrderDetailRow
          key={roundNo}
          label={roundNo === 1 ? '提交违约扣费申请' : '更新扣费方案'}
          value={`拟扣款 ${feeText(requestedRefundAmountCents)}\n${dateTimeText(createdAt)}`}
        />
      ))}
    </CorvaneOrderDetailGroup>
  );
}

/**
 * A trigger not listed here is labelled as a past application by the caller.
 */
const triggers = lookupTable({
  INITIAL_SUBMISSION: '初次申请',
  CUSTOMER_RESUBMISSION: '修改方案',
});

/**
 * For an unlisted status the caller shows the raw value, so a new order status needs an entry here
 * to read well.
 */
const orderStatuses = lookupTable({
  PENDING_PAYMENT: '待支付',
  PENDING_ACCEPTANCE: '待接单',
  ACCEPTED: '已接单',
  EN_ROUTE: '技师出发中',
  ARRIVED: '技师已到达',
  IN_SERVICE: '服务中',
  COMPLETED: '已完成',
  CANCELLED: '已取消',
});

/**
 * Shows the order's status as stored with the round, not the one it has today. Without a
 * compensation the total reads as unavailable and the rows for its two parts are dropped.
 */
function NegotiationRound({ round }: { round: WorkerAfterSaleRevisionModel }) {
  const { workerCompensation, orderStatusSnapshot } = round;
  const reasonText = round.reasonText?.trim();
  return (
    <div className={styles.entry}>
      <div className={styles.heading}>
        <CorvaneText variant="body" className={styles.title}>
          {`第 ${round.roundNo} 轮 · ${triggers[round.trigger] ?? '历史申请'}`}
        </CorvaneText>
        <CorvaneText variant="secondary">{dateTimeText(round.createdAt)}</CorvaneText>
      </div>
      <CorvaneOrderDetailRow
        label="订单状态"
        value={orderStatuses[orderStatusSnapshot] ?? orderStatusSnapshot}
      />
      <CorvaneOrderDetailRow label="售后原因" value={workerAfterSaleReasonLabel(round.reasonCode)} />
      <CorvaneOrderDetailRow
        label="预计补偿"
        value={workerCompensation ? yuanText(workerCompensation.totalCents) : '暂不可用'}
      />
      {workerCompensation && (
        <>
          <CorvaneOrderDetailRow label="服务费" value={yuanText(workerCompensation.serviceCents)} />
          <CorvaneOrderDetailRow label="出行费" value={yuanText(workerCompensation.fareCents)} />
        </>
      )}
      {reasonText && <CorvaneOrderDetailRow label="补充说明" value={reasonText} />}
    </div>
  );
}

/**
 * A decision other than these two is headed as a plain statement of the facts.
 */
const decisions = lookupTable({ AGREE: '已同意退款', REJECT: '已拒绝退款' });

interface ResponseProps {
  afterSaleId: string;
  response: WorkerAfterSaleResponseModel;
}

function Response({ afterSaleId, response }: ResponseProps) {
  const { decision, evidence, createdAt } = response;
  // The statement must be a string, though it may be blank; a blank one leaves no empty paragraph
  // behind.
  const statement = response.statement.trim();
  return (
    <div className={styles.entry}>
      <CorvaneText variant="body" className={styles.title}>
        {decisions[decision] ?? '情况说明'}
      </CorvaneText>
      {statement && (
        <CorvaneText as="p" variant="body">
          {statement}
        </CorvaneText>
      )}
      <CorvaneText variant="secondary">{dateTimeText(createdAt)}</CorvaneText>
      {evidence.length > 0 && (
        <div className={styles.photos}>
          {evidence.map(({ id }) => (
            <EvidenceThumbnail key={id} afterSaleId={afterSaleId} evidenceId={id} />
          ))}
        </div>
      )}
    </div>
  );
}

/**
 * Has three looks: the photo once it is there, a spinner while it loads, and an icon when loading
 * has ended without one. The photo is tested first, so it stays visible if `loading` is true again
 * later.
 */
function EvidenceThumbnail({ afterSaleId, evidenceId }: { afterSaleId: string; evidenceId: string }) {
  const route = useRoute();
  // The provider takes both ids, so each photo has its own loading state and one that is slow
  // doesn't hold up the others. Until `photo` exists, `onPressed` gets no handler, as there is
  // nothing to open in the viewer.
  const { value: photo, loading } = useValue(workerAfterSaleEvidenceProvider({ afterSaleId, evidenceId }));
  return (
    <CorvanePressable
      className={styles.photo}
      semanticLabel="查看图片凭证"
      onPressed={photo && (() => void CorvaneImageViewer.showGallery(route, [photo]))}
    >
      {photo ? (
        <CorvaneImage image={photo} width={82} height={82} />
      ) : loading ? (
        <CorvaneCircularProgress size={20} />
      ) : (
        <CorvaneIcon icon="image" />
      )}
    </CorvanePressable>
  );
}
