import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders } from '#runtime/providers/index.ts';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { showCorvaneConfirmDialog } from '#shared/ui/dialogs/show-corvane-confirm-dialog.tsx';
import { requestToast } from '#shared/ui/toast/failure-toast.ts';
import { setAccountBlocked } from '../application/account-blocks.ts';

interface OtherAccount {
  readonly accountId: string;
  readonly displayName: string;
}

/** Blocks people from any screen, which only brings its own data up to date afterwards. */
export function useAccountBlocking() {
  const providers = useProviders();
  const route = useRoute();
  const block = useAction(async (accountId: string) => {
    await setAccountBlocked(providers, { accountId, isBlocked: true });
    return { success: '已拉黑该用户' };
  }, requestToast());
  return {
    /** Returns whether the account is blocked now. Question, outcome and failure are shown here. */
    async confirmAndBlockAccount({ accountId, displayName }: OtherAccount): Promise<boolean> {
      const confirmed = await showCorvaneConfirmDialog(route, '确认拉黑', `拉黑“${displayName}”？`, {
        message: '拉黑后将限制与对方的互动，可在“设置－黑名单”中解除。',
        destructive: true,
      });
      return confirmed === true && block.run(accountId);
    },
  };
}
