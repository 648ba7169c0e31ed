/*
 * Asks before signing out, and warns if unsent messages would be lost. The stores of such messages
 * are asked first, then the person, and only a yes leads back to the first page and on to the
 * logout. The button's text and handler follow the busy flag of the auth state.
 */
import { withTimeLimit } from '#core/errors/time-limit.ts';
import { authProvider } from '#features/auth/providers.ts';
import { loginPage } from '#features/auth/routes.ts';
import { routeStackProvider, useRoute } from '#runtime/navigation/index.ts';
import { type Providers, useProviders, useValue } from '#runtime/providers/index.ts';
import { unsentMessagesProvider } from '#shared/application/feature-slots.ts';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { showCorvaneConfirmDialog } from '#shared/ui/dialogs/show-corvane-confirm-dialog.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import styles from './sign-out-card.module.css';

/**
 * The limit holds for each store, but they are asked side by side, so several slow ones delay the
 * question by about this long, not by the sum.
 */
const longestLookMs = 500;

/** Nobody is kept from signing out by a store that doesn't answer. */
async function hasUnsentMessages(providers: Providers): Promise<boolean> {
  // A store that fails or runs out of time counts as having nothing unsent, so the warning may be
  // missing.
  const answers = providers
    .read(unsentMessagesProvider)
    .map((hasUnsent) => withTimeLimit(longestLookMs, hasUnsent()).catch(() => false));
  return (await Promise.all(answers)).includes(true);
}

/** Signs out, after a question. */
export function SignOutCard({ testId }: { testId: string }) {
  const providers = useProviders();
  const auth = providers.notifier(authProvider);
  const isBusy = useValue(authProvider, (state) => state.isBusy);
  const route = useRoute();
  const signOut = useAction(async () => {
    loginPage.preload();
    const losesMessages = await hasUnsentMessages(providers);
    const confirmed = await showCorvaneConfirmDialog(route, '退出登录', '退出当前账号？', {
      message: (
        <>
          {losesMessages && (
            <CorvaneText as="p" color="textPrimary" className={styles.loss}>
              还有没发出的消息，现在退出就会丢失。
            </CorvaneText>
          )}
          <p>退出后需要重新验证手机号才能进入。</p>
        </>
      ),
      destructive: true,
    });
    if (!confirmed) return;
    // The pages above the first are gone before the logout begins.
    providers.notifier(routeStackProvider).popToFirst();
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
