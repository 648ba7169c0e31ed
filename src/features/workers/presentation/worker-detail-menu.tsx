/*
 * Offers sharing, following and blocking for one technician behind a single menu button. Following
 * and blocking each run through `useAction`, and their entry loses its handler while the action is
 * running. The direction of both comes from `interaction`, which the caller passes in, so no new
 * state is stored here.
 */
import type { CustomerWorkerModel } from '#api/customer-workers-models.ts';
import { setAccountBlocked } from '#features/account-blocks/providers.ts';
import { accountHomepageProvider, setFollowing } from '#features/content/providers.ts';
import type { Interaction } from '#features/content/views.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders } from '#runtime/providers/index.ts';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { CorvaneChatMoreMenu } from '#shared/ui/chat/corvane-chat-more-menu.tsx';
import { showCorvaneConfirmDialog } from '#shared/ui/dialogs/show-corvane-confirm-dialog.tsx';
import { failureToast, requestToast } from '#shared/ui/toast/failure-toast.ts';
import { heroPhotos } from './worker-hero.tsx';
import { showWorkerShareSheet } from './worker-share-sheet.tsx';

/** Shares, follows and blocks a technician. */
export function WorkerDetailMenu({
  worker,
  interaction,
}: {
  worker: CustomerWorkerModel;
  interaction: Interaction;
}) {
  const { accountId, displayName, workerNo } = worker;
  // `isBlockedByMe` decides whether the last entry blocks or unblocks, while `isBlocked` only
  // turns following off.
  const { isBlockedByMe, isBlocked, isFollowing } = interaction;
  const providers = useProviders();
  const route = useRoute();

  const follow = useAction(
    () => setFollowing(providers, { accountId, isFollowing: !isFollowing }),
    failureToast(),
  );
  const block = useAction(async () => {
    // Only blocking asks first; unblocking goes straight to the call. Declining returns before
    // anything is sent.
    if (!isBlockedByMe) {
      const confirmed = await showCorvaneConfirmDialog(route, '确认拉黑', `拉黑“${displayName}”？`, {
        message: '拉黑后将限制与对方的互动，可在“设置－黑名单”中解除。',
      });
      if (!confirmed) return;
    }
    await setAccountBlocked(providers, { accountId, isBlocked: !isBlockedByMe });
    // Runs after the awaited call, so a call that throws leaves the homepage provider as it was.
    providers.invalidate(accountHomepageProvider(accountId));
    return { success: isBlockedByMe ? '已取消拉黑' : '已拉黑该技师' };
  }, requestToast('技师资料加载失败，请稍后重试'));

  // Left out of the menu below while `isFollowing` is undefined, because neither label could then
  // be chosen with reason.
  const followAction = {
    label: isFollowing ? '取消关注' : '关注',
    icon: isFollowing ? 'unfollow' : 'heart',
    onPressed: isBlocked || follow.isRunning ? undefined : () => void follow.run(),
  } as const;
  return (
    <CorvaneChatMoreMenu
      tooltip="技师更多操作"
      testId="workerDetailMoreButton"
      actions={[
        {
          label: '分享',
          icon: 'send',
          // Shares the first hero photograph: the avatar if there is one, otherwise the first
          // gallery image.
          onPressed: () =>
            void showWorkerShareSheet(route, { displayName, workerNo, photoUrl: heroPhotos(worker)[0] }),
        },
        ...(isFollowing === undefined ? [] : [followAction]),
        {
          label: isBlockedByMe ? '取消拉黑' : '拉黑',
          icon: 'block',
          onPressed: block.isRunning ? undefined : () => void block.run(),
        },
      ]}
    />
  );
}
