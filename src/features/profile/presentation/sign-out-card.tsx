import { withTimeLimit } from '#core/errors/time-limit.ts';
import { authProvider } from '#features/auth/providers.ts';
import { loginPage } from '#features/auth/routes.ts';
import { useNavigator, useStillHere } from '#runtime/navigation/index.ts';
import { type Providers, useProviders, useValue } from '#runtime/providers/index.ts';
import { unsentProvider } from '#shared/application/feature-slots.ts';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { showCorvaneConfirmDialog } from '#shared/ui/dialogs/show-corvane-confirm-dialog.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import styles from './sign-out-card.module.css';

const longestLookMs = 500;

const enumeration = new Intl.ListFormat('zh-CN');

/** Says what a sign-out would delete. Nobody is kept from it by a store that doesn't answer. */
async function warningOfLoss(providers: Providers): Promise<string | undefined> {
  const names = await Promise.all(
    providers.read(unsentProvider).map(async ({ name, isThere }) => {
      const isLost = await withTimeLimit(longestLookMs, isThere()).catch(() => false);
      return isLost ? [name] : [];
    }),
  );
  const lost = new Set(names.flat());
  return lost.size > 0 ? `还有${enumeration.format(lost)}，现在退出就会丢失。` : undefined;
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
    const warning = await warningOfLoss(providers);
    const confirmed = await showCorvaneConfirmDialog(navigator, '退出登录', '退出当前账号？', {
      message: (
        <>
          {warning && (
            <CorvaneText as="p" color="textPrimary" className={styles.loss}>
              {warning}
            </CorvaneText>
          )}
          <p>退出后需要重新验证手机号才能进入。</p>
        </>
      ),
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
