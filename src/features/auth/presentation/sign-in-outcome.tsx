import { routeStackProvider, useRoute } from '#runtime/navigation/index.ts';
import type { Providers } from '#runtime/providers/index.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneAlertDialog } from '#shared/ui/dialogs/corvane-alert-dialog.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import type { AuthController, AuthError } from '../application/auth-controller.ts';

/** Shows what else came of a sign-in, once. Toasts replace each other: the last one is the most important. */
export function showSignInNotices(auth: AuthController) {
  const invitation = auth.takeInvitationNotice();
  const isRevoked = auth.takeLoginCancellationRevoked();
  const isBlocked = auth.takeLoginCancellationBlocked();
  if (invitation) CorvaneToast.info(invitation);
  if (isRevoked) CorvaneToast.success('账号注销申请已撤销');
  else if (isBlocked) CorvaneToast.info('上次注销因存在未完结业务未能完成，请处理后重新申请', 4000);
}

/** Shows why a sign-in failed, where no field is to blame. */
export function showSignInFailure(
  providers: Providers,
  error: AuthError | undefined,
  otherwise = '操作失败，请稍后重试',
) {
  if (error?.code === 'ACCOUNT_UNAVAILABLE') {
    // It is told once, so it also opens above an agreement that they read meanwhile.
    const routes = providers.notifier(routeStackProvider);
    void routes.push(<AccountUnavailableDialog reason={error.message} />, { kind: 'dialog' });
  } else {
    CorvaneToast.error(error?.message ?? otherwise);
  }
}

function AccountUnavailableDialog({ reason }: { reason: string }) {
  const route = useRoute();
  return (
    <CorvaneAlertDialog
      icon={<CorvaneIcon icon="lock" />}
      title="账号暂不可用"
      actions={<CorvaneButton label="我知道了" onPressed={() => route.close()} />}
    >
      {reason}
    </CorvaneAlertDialog>
  );
}
