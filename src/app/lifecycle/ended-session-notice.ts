import { authProvider } from '#features/auth/providers.ts';
import { routeStackProvider } from '#runtime/navigation/index.ts';
import { Notifier, notifier, provider, type Ref } from '#runtime/providers/index.ts';
import { showCorvaneConfirmDialog } from '#shared/ui/dialogs/show-corvane-confirm-dialog.tsx';

/** Calls the listener when the backend has ended the sign-in, until the returned function is called. */
type SessionEndings = (listener: () => void) => () => void;

export const sessionEndingsProvider = provider<SessionEndings>('sessionEndings', () => () => () => {});

/** Whether the backend has ended the sign-in that the app still shows. */
class EndedSession extends Notifier<boolean> {
  override build() {
    const { ref } = this;
    ref.watch(authProvider, ({ session }) => session);
    ref.onDispose(
      ref.read(sessionEndingsProvider)(() => {
        this.state = true;
      }),
    );
    return false;
  }
}

const endedSessionProvider = notifier('endedSession', () => new EndedSession(), { keep: true });

/**
 * While it is in use, whoever was signed out elsewhere is told. Pages keep what they have loaded, so a technician would
 * go on waiting for orders that no longer reach this phone.
 */
export const endedSessionNoticeProvider = provider('endedSessionNotice', (ref) => {
  // What people do themselves, such as setting a new password, ends the session too, and says so.
  const isUnexpected = ref.watch(
    authProvider,
    ({ session, isBusy, cancellationStatus }) => session && !isBusy && !cancellationStatus,
  );
  if (ref.watch(endedSessionProvider) && isUnexpected) void offerSignIn(ref);
});

async function offerSignIn(ref: Ref) {
  const auth = ref.notifier(authProvider);
  const wantsToSignIn = await showCorvaneConfirmDialog(
    ref.notifier(routeStackProvider).byItself,
    '重新登录',
    '登录已失效',
    { message: '请重新登录后继续操作', cancelLabel: '稍后再说' },
  );
  if (wantsToSignIn) await auth.logout('toSignInAgain');
}
