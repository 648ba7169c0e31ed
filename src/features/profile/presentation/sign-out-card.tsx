import { withTimeLimit } from '#core/errors/time-limit.ts';
import { authProvider } from '#features/auth/providers.ts';
import { loginPage } from '#features/auth/routes.ts';
import { useNavigator, useStillHere } from '#runtime/navigation/index.ts';
import { type Providers, useProviders, useValue } from '#runtime/providers/index.ts';
import { unsentMessagesProvider } from '#shared/application/feature-slots.ts';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { showCorvaneConfirmDialog } from '#shared/ui/dialogs/show-corvane-confirm-dialog.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import styles from './sign-out-card.module.css';

const longestLookMs = 500;

/** Nobody is kept from signing out by a store that doesn't answer. */
async function hasUnsentMessages(providers: Providers): Promise<boolean> {
  const answers = Promise.all(providers.read(unsentMessagesProvider).map((hasUnsent) => hasUnsent()));
  return withTimeLimit(longestLookMs, answers).then(
    (unsent) => unsent.includes(true),
    () => false,
  );
}

/** Signs out, after a question. */
export function SignOutCard({ testId }: { testId: string }) {
  const providers = useProviders();
  const auth = providers.notifier(authProvider);
  const isBusy = useValue(authProvider, (state) => state.isBusy);
  const navigator = useNavigator();
  const isStillHere = useStillHere();
  const signOut = useAction(async () => {
    loginPage.preload();
    const loss = (await hasUnsentMessages(providers)) ? '还有消息没有发出，现在退出就会丢失。' : '';
    const confirmed = await showCorvaneConfirmDialog(navigator, '退出登录', '退出当前账号？', {
      message: `${loss}退出后需要重新验证手机号才能进入。`,
      destructive: true,
    });
    if (!confirmed || !isStillHere()) return;
    navigator.popToFirst();
    await auth.logout();
  });
  return (
    <CorvaneSurfaceCard>
      <CorvanePressable
        className={styles.button}
        onPressed={isBusy ? undefined : () => void signOut.run()}
        testId={testId}
      >
        {isBusy ? '正在退出…' : '退出登录'}
      </CorvanePressable>
    </CorvaneSurfaceCard>
  );
}
