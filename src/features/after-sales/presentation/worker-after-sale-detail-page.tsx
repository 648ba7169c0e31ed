/*
 * Shows one after-sale to the technician and offers the single kind of response that its state
 * allows. The page reads a shared provider by id and falls back on `initial` until that delivers a
 * value. `WorkerAfterSaleActions` gets both the after-sale on display and the state of the fetch,
 * so buttons can appear early but work only on confirmed data. An answer is given in a separate
 * sheet, and its progress is followed through a provider, not on this page.
 */
import { canWithdrawUnreachable, type WorkerAfterSaleModel } from '#api/worker-after-sales-models.ts';
import { errorText, requestFailures } from '#core/errors/error-text.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { type AsyncValue, useProviders, useValue } from '#runtime/providers/index.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvaneBottomActionBar } from '#shared/ui/bars/corvane-bottom-action-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import orderPageStyles from '#shared/ui/orders/order-page.module.css';
import { CorvaneRefundDesign } from '#shared/ui/payment/corvane-refund-design.ts';
import { CorvaneErrorState } from '#shared/ui/states/corvane-error-state.tsx';
import { CorvaneProgress } from '#shared/ui/states/corvane-progress.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { workerAfterSaleChanges } from '../application/worker-after-sale-changes.ts';
import { workerAfterSaleDetailProvider } from '../application/worker-after-sales.ts';
import { workerAfterSaleReasonLabel } from '../domain/after-sale-reason-label.ts';
import { isUnreachableFeeCase } from '../domain/unreachable-fee-presentation.ts';
import { AfterSaleApplicationCard } from './after-sale-application-card.tsx';
import styles from './worker-after-sale-detail-page.module.css';
import { WorkerAfterSaleHeroCard } from './worker-after-sale-hero-card.tsx';
import { WorkerAfterSaleStory } from './worker-after-sale-story.tsx';
import { openWorkerResponseSheet } from './worker-response-sheet.tsx';
import {
  WorkerWithdrawCancellationButton,
  WorkerWithdrawUnreachableButton,
} from './worker-withdraw-buttons.tsx';

interface WorkerAfterSaleDetailPageProps {
  afterSaleId: string;
  /** What is known of it already. */
  initial?: WorkerAfterSaleModel | undefined;
}

/** One after-sale: what was asked for, what it brings the technician, and what they can answer. */
export function WorkerAfterSaleDetailPage({ afterSaleId, initial }: WorkerAfterSaleDetailPageProps) {
  const providers = useProviders();
  const detailProvider = workerAfterSaleDetailProvider(afterSaleId);
  const detail = useValue(detailProvider);
  // The default fills in only for an undefined value, so a fetched after-sale replaces `initial`
  // as soon as it exists. If the first fetch fails, `initial` stays on screen with the notice
  // above it.
  const { value: afterSale = initial, error, loading } = detail;
  // Used by the notice above content that remains visible. The full-page error calls `reset`
  // instead, where the spinner can return only once `error` is undefined again.
  const reload = () => providers.invalidate(detailProvider);
  // Fee cases get another title and leave out the requested refund amount.
  const isFee = afterSale !== undefined && isUnreachableFeeCase(afterSale);
  return (
    <CorvanePage
      appBar={<CorvaneAppBar title={isFee ? '违约扣费详情' : '售后详情'} />}
      backgroundColor={CorvaneRefundDesign.background}
      className={afterSale && orderPageStyles.sections}
      bottomBar={afterSale && <WorkerAfterSaleActions afterSale={afterSale} detail={detail} />}
    >
      {afterSale ? (
        <>
          {error !== undefined && (
            <div className={styles.notice} role="alert">
              <CorvaneText variant="body">售后信息更新失败，请重试</CorvaneText>
              <CorvaneButton type="text" size="small" label="重试" loading={loading} onPressed={reload} />
            </div>
          )}
          <WorkerAfterSaleHeroCard afterSale={afterSale} />
          <AfterSaleApplicationCard
            afterSale={afterSale}
            reason={workerAfterSaleReasonLabel(afterSale.reasonCode)}
            requestedCents={isFee ? undefined : afterSale.requestedRefundAmountCents}
          />
          <WorkerAfterSaleStory afterSale={afterSale} />
        </>
      ) : error === undefined ? (
        <CorvaneProgress />
      ) : (
        <CorvaneErrorState
          title="售后详情加载失败"
          message={errorText(error, undefined, requestFailures)}
          actionLabel="重新加载"
          onAction={() => providers.reset(detailProvider)}
        />
      )}
    </CorvanePage>
  );
}

interface WorkerAfterSaleActionsProps {
  afterSale: WorkerAfterSaleModel;
  /**
   * Needed beside `afterSale`, which alone can't tell whether it was fetched or is merely what the
   * page was opened with.
   */
  detail: AsyncValue<WorkerAfterSaleModel>;
}

function WorkerAfterSaleActions({ afterSale, detail }: WorkerAfterSaleActionsProps) {
  const route = useRoute();
  const { id, serviceIncidentPublicId } = afterSale;
  // Requires a fetched value and no error. Opened with `initial`, the buttons are visible but
  // inactive until the fetch succeeds; if a later refresh fails they go inactive again, although
  // the old value is still shown. This keeps the technician from answering on outdated terms.
  const isCertain = detail.hasValue && detail.error === undefined;
  // An answer goes on when its sheet has been closed.
  const isAnswering = useValue(workerAfterSaleChanges({ afterSaleId: id })) !== undefined;
  // The cases are tried in order and the first match fills the bar, so a possible withdrawal comes
  // before an answer. The incident id is checked too because the button works on the incident;
  // without one, the checks below still get their turn.
  if (canWithdrawUnreachable(afterSale) && serviceIncidentPublicId) {
    return (
      <CorvaneBottomActionBar>
        <WorkerWithdrawUnreachableButton
          incidentId={serviceIncidentPublicId}
          orderId={afterSale.order.id}
          enabled={isCertain}
        />
      </CorvaneBottomActionBar>
    );
  }
  // Withdrawing a cancellation goes by the after-sale's own id, and the button is also told
  // whether a review can be requested.
  if (afterSale.canWithdrawCancellation) {
    return (
      <CorvaneBottomActionBar>
        <WorkerWithdrawCancellationButton
          afterSaleId={id}
          enabled={isCertain}
          canRequestReview={afterSale.canRequestCancellationReview}
        />
      </CorvaneBottomActionBar>
    );
  }
  // Past the withdrawals, this is the one status in which an answer is expected, so otherwise
  // there is no bar.
  if (afterSale.status !== 'WAITING_WORKER') return null;
  // Builds the handler for one decision, or `undefined` to disable its button. Both buttons go
  // through it, so an answer still being sent blocks the opposite one as well. The sheet isn't
  // awaited, since its closing doesn't mean that the answer is done; `isAnswering` covers that.
  const answer = (decision: 'AGREE' | 'REJECT') =>
    isCertain && !isAnswering ? () => void openWorkerResponseSheet(route, afterSale, decision) : undefined;
  return (
    <CorvaneBottomActionBar>
      <div className={styles.answers}>
        <CorvaneButton
          type="outlined"
          size="large"
          destructive
          label="拒绝退款"
          onPressed={answer('REJECT')}
        />
        <CorvaneButton size="large" label="同意退款" onPressed={answer('AGREE')} />
      </div>
    </CorvaneBottomActionBar>
  );
}
