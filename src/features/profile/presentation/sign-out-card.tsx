import { authProvider } from '#features/auth/providers.ts';
import { loginPage } from '#features/auth/routes.ts';
import { useNavigator, useStillHere } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { showCorvaneConfirmDialog } from '#shared/ui/dialogs/show-corvane-confirm-dialog.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import styles from './sign-out-card.module.css';

/** Signs out, after a question. */
export function SignOutCard({ testId }: { testId: string }) {
  const auth = useProviders().notifier(authProvider);
  const isBusy = useValue(authProvider, (state) => state.isBusy);
  const navigator = useNavigator();
  const isStillHere = useStillHere();
  const signOut = async () => {
    loginPage.preload();
    const confirmed = await showCorvaneConfirmDialog(navigator, '退出登录', '退出当前账号？', {
      message: '退出后需要重新验证手机号才能进入。',
      destructive: true,
    });
    if (!confirmed || !isStillHere()) return;
    navigator.popToFirst();
    await auth.logout();
  };
  return (
    <CorvaneSurfaceCard>
      <CorvanePressable
        className={styles.button}
        onPressed={isBusy ? undefined : () => void signOut()}
        testId={testId}
      >
        {isBusy ? '正在退出…' : '退出登录'}
      </CorvanePressable>
    </CorvaneSurfaceCard>
  );
}
