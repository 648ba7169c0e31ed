import type { ConversationMessageModel } from '#api/conversations-models.ts';
import { errorText } from '#core/errors/error-text.ts';
import { useNavigator } from '#runtime/navigation/index.ts';
import { useProviders } from '#runtime/providers/index.ts';
import { copyText } from '#shared/presentation/copy-text.ts';
import { useChatImageActions } from '#shared/presentation/use-chat-image-actions.ts';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { showCorvaneCupertinoActionSheet } from '#shared/ui/dialogs/show-corvane-cupertino-action-sheet.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { chatMediaProvider } from '../../application/chat-media.ts';
import { conversationRepositoryProvider } from '../../domain/conversation-repository.ts';

/** Returns what a long press on a message does: it may be copied, saved or deleted from this device. */
export function useMessageActions() {
  const providers = useProviders();
  const navigator = useNavigator();
  const showImageActions = useChatImageActions();

  const remove = async ({ conversationId, id }: ConversationMessageModel) => {
    const isConfirmed = await showCorvaneCupertinoActionSheet(
      navigator,
      [{ value: true, label: '删除消息', destructive: true }],
      { title: '删除这条消息？' },
    );
    if (isConfirmed) await providers.read(conversationRepositoryProvider).deleteMessage(conversationId, id);
  };
  const act = useAction(
    async (message: ConversationMessageModel) => {
      if (message.type !== 'TEXT') return remove(message);
      const chosen = await showCorvaneCupertinoActionSheet(navigator, [
        { value: 'copy', label: '复制' },
        { value: 'delete', label: '删除消息', destructive: true },
      ]);
      if (chosen === 'copy') await copyText(message.content, '已复制');
      if (chosen === 'delete') await remove(message);
    },
    (error) => CorvaneToast.show(errorText(error, '消息删除失败，请稍后重试')),
  );

  return (message: ConversationMessageModel) => {
    if (message.deletedAt) return;
    if (message.type === 'IMAGE') {
      const load = () => providers.read(chatMediaProvider(message.conversationId)).image(message);
      void showImageActions(load, () => remove(message));
    } else {
      void act.run(message);
    }
  };
}
