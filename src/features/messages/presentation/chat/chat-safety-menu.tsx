/*
 * Builds the menu of an open chat that reports the other person, or blocks and unblocks them. The
 * block entry settles the current relationship when it is tapped, picks the direction from it, and
 * calls back to the chat once a change went through. Reporting runs as a separate action, which
 * opens a form and adds the details of the chat to what is submitted. Both take the other person
 * from the open chat's context, so the menu has to be rendered inside it.
 */
import { ReadableError } from '#core/errors/readable-error.ts';
import { accountBlockRelationshipProvider, setAccountBlocked } from '#features/account-blocks/providers.ts';
import { useAccountBlocking } from '#features/account-blocks/views.ts';
import { createReport } from '#features/portal/providers.ts';
import { openGeneralReport } from '#features/portal/routes.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { CorvaneChatMoreMenu } from '#shared/ui/chat/corvane-chat-more-menu.tsx';
import { showCorvaneConfirmDialog } from '#shared/ui/dialogs/show-corvane-confirm-dialog.tsx';
import { failureToast } from '#shared/ui/toast/failure-toast.ts';
import { useOpenChat } from './chat-context.ts';

interface ChatSafetyMenuProps {
  onBlockChanged: () => void;
}

/** What somebody can do against the other person of a chat. */
export function ChatSafetyMenu({ onBlockChanged }: ChatSafetyMenuProps) {
  const { id: accountId, displayName } = useOpenChat().counterpart;
  const providers = useProviders();
  const route = useRoute();
  const { confirmAndBlockAccount } = useAccountBlocking();
  const relationshipProvider = accountBlockRelationshipProvider(accountId);
  const relationship = useValue(relationshipProvider);
  // A block change for this account that is already under way disables the entry, even when this
  // menu's own action isn't running.
  const isChanging = useValue(setAccountBlocked.lane({ accountId })) !== undefined;

  const unblock = async () => {
    const isConfirmed = await showCorvaneConfirmDialog(route, '取消拉黑', `取消拉黑“${displayName}”？`, {
      message: '取消后将解除你对该账号的拉黑限制。',
    });
    if (!isConfirmed) return false;
    await setAccountBlocked(providers, { accountId, isBlocked: false });
    return true;
  };
  const askAgainAfterFailure = () => {
    // A failed read is dropped so that the next one starts afresh. A relationship that has loaded
    // stays, so opening the menu doesn't fetch it again.
    if (relationship.hasError) providers.invalidate(relationshipProvider);
  };
  const toggleBlock = useAction(async () => {
    askAgainAfterFailure();
    // Waits for the relationship rather than going by the label, which also says 拉黑 while the
    // value is still loading.
    const { blockedByMe } = await providers.outcome(relationshipProvider).catch((cause) => {
      throw new ReadableError('无法读取拉黑状态，请检查网络后重试', { cause });
    });
    const isDone = blockedByMe ? await unblock() : await confirmAndBlockAccount({ accountId, displayName });
    if (isDone) onBlockChanged();
    // blockedByMe is the state from before the change. A finished unblock therefore gives the
    // message, while a finished block or a cancelled dialog gives false.
    return isDone && blockedByMe && { success: '已取消拉黑' };
  }, failureToast('操作失败，请检查网络后重试'));
  const report = useReport();
  return (
    <CorvaneChatMoreMenu
      tooltip="聊天更多操作"
      onOpened={askAgainAfterFailure}
      actions={[
        { label: '举报', icon: 'report', onPressed: () => void report.run() },
        {
          label: relationship.value?.blockedByMe ? '取消拉黑' : '拉黑',
          icon: 'block',
          onPressed: toggleBlock.isRunning || isChanging ? undefined : () => void toggleBlock.run(),
        },
      ]}
      testId="chatMoreButton"
    />
  );
}

function useReport() {
  const { conversationId, counterpart, mode } = useOpenChat();
  const route = useRoute();
  return useAction(async () => {
    const isSent = await openGeneralReport(route, {
      title: '举报聊天',
      subtitle: `举报对象：${counterpart.displayName}`,
      hint: '请描述发生时间、相关消息和举报原因，方便平台核查',
      // The typed description is taken out of the entry so that it can follow the name and the
      // conversation id in one text. The other fields of the form pass through unchanged.
      submit: (providers, { description, ...entry }) =>
        createReport(providers, {
          ...entry,
          audience: mode,
          targetType: counterpart.isWorker ? 'WORKER' : 'CUSTOMER',
          targetId: counterpart.id,
          description: `聊天对象：${counterpart.displayName}\n会话编号：${conversationId}\n${description}`,
        }),
    });
    return isSent && { success: '举报已提交，可在“我的举报”查看处理结果' };
  });
}
