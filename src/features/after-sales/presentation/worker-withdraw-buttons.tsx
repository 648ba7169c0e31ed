import { useNavigator, useStillHere } from '#runtime/navigation/index.ts';
import { useContainer, useValue } from '#runtime/providers/index.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { showCorvaneConfirmDialog } from '#shared/ui/dialogs/show-corvane-confirm-dialog.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import {
  type WorkerAfterSaleChangeController,
  workerAfterSaleChangeProvider,
} from '../application/worker-after-sale-changes.ts';
import { showAfterSaleFailure } from './after-sale-failure.ts';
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
  const change = useChange(afterSaleId, enabled);
  return (
    <div className={styles.buttons}>
      {canRequestReview && (
        <CorvaneButton
          size="large"
          expand
          label="申请平台审核"
          loading={change.running === 'review'}
          onPressed={change.offer(reviewQuestion, (changes) => changes.requestReview(afterSaleId))}
        />
      )}
      <CorvaneButton
        type="outlined"
        size="large"
        expand
        label="撤回申请"
        loading={change.running !== undefined && change.running !== 'review'}
        onPressed={change.offer(withdrawQuestion, (changes) => changes.withdraw(afterSaleId))}
      />
    </div>
  );
}

interface WorkerWithdrawUnreachableButtonProps {
  /** As the incident itself or its after-sale names it. */
  incidentId: string;
  afterSaleId?: string;
  enabled: boolean;
  onWithdrawn?: () => void;
}

/** The customer has turned up after all, while the platform looks into the matter. */
export function WorkerWithdrawUnreachableButton({
  incidentId,
  afterSaleId,
  enabled,
  onWithdrawn,
}: WorkerWithdrawUnreachableButtonProps) {
  const change = useChange(afterSaleId ?? incidentId, enabled, onWithdrawn);
  return (
    <CorvaneButton
      type="outlined"
      size="large"
      expand
      label="客户已联系，撤回审核"
      loading={change.running !== undefined}
      onPressed={change.offer(incidentQuestion, (changes) =>
        changes.withdrawIncident(incidentId, afterSaleId),
      )}
    />
  );
}

interface Question {
  readonly title: string;
  readonly message: string;
  readonly confirm: string;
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

type Send = (changes: WorkerAfterSaleChangeController) => Promise<boolean>;

/** Asks, sends, and shows the outcome. `running` is what anybody does about the same matter at the moment. */
function useChange(key: string, enabled: boolean, onDone?: () => void) {
  const navigator = useNavigator();
  const providers = useContainer();
  const isStillHere = useStillHere();
  const running = useValue(workerAfterSaleChangeProvider, (changes) => changes.get(key));
  const action = useAction(async ({ title, message, confirm, cancel, doneText }: Question, send: Send) => {
    const isSure = await showCorvaneConfirmDialog(navigator, confirm, title, {
      message,
      cancelLabel: cancel,
    });
    if (!isSure || !isStillHere()) return;
    const isDone = await send(providers.notifier(workerAfterSaleChangeProvider));
    if (!isDone || !isStillHere()) return;
    CorvaneToast.success(doneText);
    onDone?.();
  }, showAfterSaleFailure);
  const isIdle = enabled && !action.isBusy && running === undefined;
  return {
    running,
    offer: (question: Question, send: Send) => (isIdle ? () => void action.run(question, send) : undefined),
  };
}
