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
import { isLocalMessage } from '../../domain/chat-entries.ts';
import { conversationRepositoryProvider } from '../../domain/conversation-repository.ts';

/** What a long press on a message offers; undefined where there is nothing. */
export function useMessageActions(message: ConversationMessageModel): (() => void) | undefined {
  const { id, conversationId, type, content, deliveryState } = message;
  const providers = useProviders();
  const navigator = useNavigator();
  const showImageActions = useChatImageActions();
  const canDelete = !isLocalMessage(message) && deliveryState === 'sent';

  const remove = async () => {
    const isConfirmed = await showCorvaneCupertinoActionSheet(
      navigator,
      [{ value: true, label: '删除消息', destructive: true }],
      { title: '删除这条消息？' },
    );
    if (isConfirmed) await providers.read(conversationRepositoryProvider).deleteMessage(conversationId, id);
  };
  const act = useAction(
    async () => {
      if (type !== 'TEXT') return remove();
      const chosen = await showCorvaneCupertinoActionSheet(navigator, [
        { value: 'copy', label: '复制' },
        { value: 'delete', label: '删除消息', destructive: true },
      ]);
      if (chosen === 'copy') await copyText(content, '已复制');
      if (chosen === 'delete') await remove();
    },
    (error) => CorvaneToast.show(errorText(error, '消息删除失败，请稍后重试')),
  );

  if (message.deletedAt) return undefined;
  if (type === 'IMAGE') {
    const load = () => providers.read(chatMediaProvider(conversationId)).image(message);
    return () => void showImageActions(load, canDelete ? remove : undefined);
  }
  return canDelete ? () => void act.run() : undefined;
}
