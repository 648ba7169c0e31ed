/*
 * Offers the buttons with which a technician takes back a cancellation, has the platform decide on
 * it, or ends an unreachable-customer case. Each button hands a question and a sending function to
 * `useChange`, which asks for confirmation, sends, reports success and then calls `onDone`.
 * Whether a change is already running is read from providers, not from the button itself, so a
 * change started elsewhere for the same after-sale or order blocks these buttons too.
 */
import { endWaiting, workerOrderChanges } from '#features/orders/providers.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { type Providers, useProviders, useValue } from '#runtime/providers/index.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { showCorvaneConfirmDialog } from '#shared/ui/dialogs/show-corvane-confirm-dialog.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { failureToast } from '#shared/ui/toast/failure-toast.ts';
import {
  answerElsewhere,
  requestCancellationReview,
  withdrawCancellation,
  workerAfterSaleChanges,
} from '../application/worker-after-sale-changes.ts';
import {
  workerAfterSaleDetailProvider,
  workerAfterSalesProvider,
} from '../application/worker-after-sales.ts';
import styles from './worker-withdraw-buttons.module.css';

interface WorkerWithdrawCancellationButtonProps {
  afterSaleId: string;
  /** False while it isn't certain how the after-sale stands. */
  enabled: boolean;
  /** The customer has refused: the platform can be asked to decide. */
  canRequestReview: boolean;
}

/** Takes back the technician's own wish to cancel, or has the platform decide on it. */
export function WorkerWithdrawCancellationButton({
  afterSaleId,
  enabled,
  canRequestReview,
}: WorkerWithdrawCancellationButtonProps) {
  // Tells which change is under way for this after-sale, or `undefined` when there is none. Both
  // buttons are blocked by it, so a withdrawal can't be sent while a request for review is
  // running.
  const running = useValue(workerAfterSaleChanges({ afterSaleId }));
  const change = useChange(enabled && running === undefined);
  // Compares the function itself, so the provider must hold the same `requestCancellationReview`
  // that is imported here. Any other running command puts the spinner on the withdraw button.
  const isReviewRunning = running?.command === requestCancellationReview;
  return (
    <div className={styles.buttons}>
      {canRequestReview && (
        <CorvaneButton
          size="large"
          expand
          label="申请平台审核"
          loading={isReviewRunning}
          onPressed={change.offer(reviewQuestion, (providers) =>
            requestCancellationReview(providers, { afterSaleId }),
          )}
        />
      )}
      <CorvaneButton
        type="outlined"
        size="large"
        expand
        label="撤回申请"
        loading={running !== undefined && !isReviewRunning}
        onPressed={change.offer(withdrawQuestion, (providers) =>
          withdrawCancellation(providers, { afterSaleId }),
        )}
      />
    </div>
  );
}

interface WorkerWithdrawUnreachableButtonProps {
  orderId: string;
  /** As the incident itself or its after-sale names it. */
  incidentId: string;
  enabled: boolean;
  /**
   * Called after the withdrawal has succeeded, not when the dialog is dismissed or sending fails.
   */
  onWithdrawn?: () => void;
}

/** The customer has turned up after all, while the platform looks into the matter. */
export function WorkerWithdrawUnreachableButton({
  orderId,
  incidentId,
  enabled,
  onWithdrawn,
}: WorkerWithdrawUnreachableButtonProps) {
  // Looks at the order's changes and not the after-sale's, because `endWaiting` works on the
  // order.
  const running = useValue(workerOrderChanges({ orderId }));
  const change = useChange(enabled && running === undefined, onWithdrawn);
  return (
    <CorvaneButton
      type="outlined"
      size="large"
      expand
      label="客户已联系，撤回审核"
      loading={running !== undefined}
      onPressed={change.offer(incidentQuestion, (providers) =>
        endWaiting(providers, { orderId, incidentId }).finally(() => {
          // Runs after a failure as well, when the after-sale may have changed all the same, so
          // that the list and the details are read afresh. `finally` passes the failure on, which
          // lets the action still show its toast.
          providers.invalidate(workerAfterSalesProvider);
          providers.invalidate(workerAfterSaleDetailProvider);
        }),
      )}
    />
  );
}

interface Question {
  readonly title: string;
  readonly message: string;
  readonly confirm: string;
  /**
   * When left out, the dialog gets `undefined` as its cancel label.
   */
  readonly cancel?: string;
  readonly doneText: string;
}

const reviewQuestion: Question = {
  title: '申请平台审核？',
  message: '平台将核对双方说明并处理取消方案，审核前不会按本次申请退款。',
  confirm: '确认提交',
  doneText: '已申请平台审核',
};

const withdrawQuestion: Question = {
  title: '撤回取消订单申请？',
  message: '撤回后不会按本次申请退款，处理记录仍会保留。如果已经离场，继续服务前须在订单详情恢复履约。',
  confirm: '确认撤回',
  cancel: '暂不撤回',
  doneText: '已撤回取消申请',
};

const incidentQuestion: Question = {
  title: '撤回平台审核申请？',
  message: '请确认已联系上客户。本次申请和凭证会保留。如果已经离场，继续服务前须在订单详情恢复履约。',
  confirm: '确认撤回',
  cancel: '暂不撤回',
  doneText: '已撤回平台审核',
};

type Send = (providers: Providers) => Promise<unknown>;

/** Asks, sends, and shows the outcome. */
function useChange(isPossible: boolean, onDone?: () => void) {
  const providers = useProviders();
  const route = useRoute();
  // The action spans the question and the sending, so it is already busy while the dialog is open
  // and `offer` gives out no second handler.
  const action = useAction(
    async ({ title, message, confirm, cancel, doneText }: Question, send: Send) => {
      const isSure = await showCorvaneConfirmDialog(route, confirm, title, {
        message,
        cancelLabel: cancel,
      });
      // Declining ends the action as a success without a toast, and `onDone` isn't called.
      if (!isSure) return;
      await send(providers);
      // `onDone` may close the page.
      if (route.isOpen()) CorvaneToast.success(doneText);
      onDone?.();
    },
    failureToast(),
    // `endWaiting` would speak of a step of the visit.
    answerElsewhere,
  );
  return {
    // Returns a handler, or `undefined` when the change can't be made now; the buttons take that
    // as their `onPressed`. It has to be called at each render to keep up with `isPossible`.
    offer: (question: Question, send: Send) =>
      isPossible && !action.isBusy ? () => void action.run(question, send) : undefined,
  };
}
