import { authProvider } from '#features/auth/providers.ts';
import { useContainer, useValue } from '#runtime/providers/index.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';

export function SignedInPage({ title }: { title: string }) {
  const auth = useContainer().notifier(authProvider);
  const { session, isBusy } = useValue(authProvider);
  return (
    <CorvanePage appBar={<CorvaneAppBar title={title} />}>
      <CorvaneText as="p" testId="accountId">
        {session?.accountId}
      </CorvaneText>
      <CorvaneButton type="outlined" label="退出登录" loading={isBusy} onPressed={() => void auth.logout()} />
    </CorvanePage>
  );
}
