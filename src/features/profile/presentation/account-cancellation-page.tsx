/*
 * Asks for the account to be closed, after showing whether that is possible right now. One
 * eligibility provider feeds both the report card and the button, so the button gets its handler
 * only after a check that came out eligible, and while nothing is loading and auth isn't busy. A
 * tap then runs in a fixed order: confirmation, request, result dialog, local sign-out. Whatever
 * the request throws goes to the action's error callback, and the dialog and sign-out are skipped.
 */
import type { AccountCancellationEligibility, AccountCancellationResult } from '#api/auth-models.ts';
import { errorText } from '#core/errors/error-text.ts';
import { authProvider } from '#features/auth/providers.ts';
import { routeStackProvider, useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { clockText, fullDayText } from '#shared/format/dates.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { CorvaneAlertDialog } from '#shared/ui/dialogs/corvane-alert-dialog.tsx';
import { showCorvaneConfirmDialog } from '#shared/ui/dialogs/show-corvane-confirm-dialog.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { CorvaneCircularProgress } from '#shared/ui/states/corvane-circular-progress.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import {
  accountCancellationEligibilityProvider,
  CancellationEligibilityChanged,
  requestAccountCancellation,
} from '../application/account-cancellation.ts';
import styles from './account-cancellation-page.module.css';

/**
 * Each text doubles as its React key in the list below, so two entries mustn't read the same.
 */
const rules = [
  '申请后会立即退出当前账号及其他设备',
  '15天冷静期内重新登录，可自动撤销注销',
  '请先处理未完成订单、售后、退款、余额和提现',
  '注销后原账号资料不可恢复，重新登录将创建新账号',
];

/** Closes the account: at once for the person, and for good after 15 days. */
export function AccountCancellationPage() {
  const providers = useProviders();
  const route = useRoute();
  const eligibility = useValue(accountCancellationEligibilityProvider);
  const isAuthBusy = useValue(authProvider, ({ isBusy }) => isBusy);

  // The first callback is the work, the second turns what it throws into a toast. A person who
  // declines the confirmation ends the work early without either.
  const apply = useAction(
    async () => {
      const confirmed = await showCorvaneConfirmDialog(route, '确认注销', '确认注销账号？', {
        message: '提交后将立即退出所有设备。15天内重新登录会自动撤销；超过冷静期后将执行注销。',
        destructive: true,
      });
      if (!confirmed) return;
      // Must come before the sign-out, which happens only if this resolves. A request that throws
      // leaves the session as it was.
      const result = await requestAccountCancellation(providers);
      // Asked after the await, because the page may have been left while the request ran. A closed
      // page skips the dialog, but the sign-out below still follows.
      if (route.isOpen()) {
        // Nobody reads it later, so it also opens above a page to which they have gone on.
        await providers.notifier(routeStackProvider).push(<CancellationSubmittedDialog {...result} />, {
          kind: 'dialog',
          name: 'cancellationSubmitted',
          dismissible: false,
        });
      }
      // The session is gone, so the person is signed out wherever they are by now.
      providers.notifier(authProvider).completeAccountCancellationLogout();
    },
    (error) => {
      // Told as news instead of an error: the person did nothing wrong, the account's state moved
      // between the check and the request.
      if (error instanceof CancellationEligibilityChanged) {
        CorvaneToast.info('账号状态已变化，正在重新检查注销条件');
      } else CorvaneToast.error(errorText(error));
    },
    { tellsElsewhere: '注销申请可能未提交，请返回查看' },
  );

  // Without a value this is undefined, which disables the button just as false does. An eligible
  // value that is still held during a new check doesn't count, because loading is tested too.
  const isEligible = eligibility.value?.eligible && !eligibility.loading && !isAuthBusy;
  return (
    <CorvanePage appBar={<CorvaneAppBar title="注销账号" />} className={styles.page}>
      <CorvaneSurfaceCard padding={16} radius={0} className={styles.card}>
        <h2 className={styles.heading}>申请前请确认</h2>
        <ul className={styles.rules}>
          {rules.map((rule) => (
            <li key={rule}>{rule}</li>
          ))}
        </ul>
        <p className={styles.hint}>
          订单及相关交易沟通记录会依法保留至少3年，仅用于对账、售后、争议处理和法定义务。
        </p>
      </CorvaneSurfaceCard>
      <CorvaneSurfaceCard padding={16} radius={0} className={styles.card}>
        <EligibilityReport
          eligibility={eligibility.loading ? undefined : eligibility.value}
          error={eligibility.loading ? undefined : eligibility.error}
          onRetry={() => providers.invalidate(accountCancellationEligibilityProvider)}
        />
      </CorvaneSurfaceCard>
      <CorvaneButton
        size="large"
        expand
        destructive
        label="申请注销账号"
        loading={isAuthBusy}
        onPressed={isEligible ? () => void apply.run() : undefined}
      />
    </CorvanePage>
  );
}

/**
 * The page blanks both the result and the error while a check is loading, so an earlier outcome
 * doesn't stay on screen during a retry.
 */
interface EligibilityReportProps {
  /** Missing while it is being checked. */
  eligibility: AccountCancellationEligibility | undefined;
  /**
   * Whatever the check failed with; a truthy value selects the failure view.
   */
  error: unknown;
  onRetry: () => void;
}

/**
 * Picks one of four views, and the order of the tests matters. A failed check has an error and
 * perhaps no result, so the error is tested first; otherwise it would look like a check still
 * running. After a retry the page passes undefined for both, which gives the spinner, and then the
 * new outcome replaces it.
 */
function EligibilityReport({ eligibility, error, onRetry }: EligibilityReportProps) {
  if (error) {
    return (
      <div className={styles.status} role="alert">
        <CorvaneIcon icon="error" color="error" />
        <span className={styles.statusText}>{errorText(error, '注销条件检查失败，请重试')}</span>
        <CorvaneButton type="text" size="small" label="重试" onPressed={onRetry} />
      </div>
    );
  }
  // Neither an error nor a result: the check is still under way.
  if (!eligibility) {
    return (
      <div className={styles.status}>
        <CorvaneCircularProgress size={16} strokeWidth={2} />
        <span className={styles.statusText}>正在检查订单和资金事项…</span>
      </div>
    );
  }
  if (eligibility.eligible) {
    return (
      <div className={styles.status}>
        <CorvaneIcon icon="success" color="success" />
        <span className={styles.statusText}>当前已满足账号注销条件</span>
      </div>
    );
  }
  // What remains is a refusal. The labels of the blockers serve as keys, so they have to differ;
  // with an empty list the heading and the general advice still stand.
  return (
    <>
      <h2 className={styles.refusal}>暂时无法申请注销</h2>
      <p>请先完成或取消未支付及进行中的订单，并等待支付、退款等资金事项处理完成。</p>
      <ul className={styles.rules}>
        {eligibility.blockers.map(({ label, actionHint }) => (
          <li key={label}>
            {label}
            <p className={styles.hint}>{actionHint}</p>
          </li>
        ))}
      </ul>
    </>
  );
}

/**
 * Gets the request's result spread into its props and uses the scheduled time from it. It is
 * pushed as not dismissible, so its button is what closes it, through the route that the dialog
 * itself reads.
 */
function CancellationSubmittedDialog({ scheduledFor }: AccountCancellationResult) {
  const route = useRoute();
  return (
    <CorvaneAlertDialog
      icon={<CorvaneIcon icon="clock" size={32} />}
      title="注销申请已提交"
      actions={<CorvaneButton label="我知道了" expand onPressed={() => route.close()} />}
    >
      预计在 {fullDayText(scheduledFor)} {clockText(scheduledFor)}{' '}
      后执行注销。15天内使用原手机号重新登录，即可自动撤销本次申请。
    </CorvaneAlertDialog>
  );
}
