import { type Navigator, useRoute } from '#runtime/navigation/index.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneAlertDialog } from '#shared/ui/dialogs/corvane-alert-dialog.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import type { AuthError } from '../application/auth-state.ts';

/** Tells why a sign-in failed, where no field is to blame. */
export function tellSignInFailure(
  navigator: Navigator,
  error: AuthError | undefined,
  otherwise = '操作失败，请稍后重试',
) {
  if (error?.code === 'ACCOUNT_UNAVAILABLE') {
    void navigator.push(<AccountUnavailableDialog reason={error.message} />, { kind: 'dialog' });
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
