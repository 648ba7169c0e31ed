import type { ConversationMessageModel } from '#api/conversations-models.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders } from '#runtime/providers/index.ts';
import { confirmChatMessageRemoval } from '#shared/presentation/confirm-chat-message-removal.ts';
import { useChatImageActions } from '#shared/presentation/use-chat-image-actions.ts';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { failureToast } from '#shared/ui/toast/failure-toast.ts';
import { chatMediaProvider } from '../../application/chat-media.ts';
import { conversationRepositoryProvider } from '../../domain/conversation-repository.ts';

/** Returns what a long press on a message does: it may be removed from this device, and a picture may also be saved. */
export function useMessageActions() {
  const providers = useProviders();
  const route = useRoute();
  const showImageActions = useChatImageActions();
  const remove = useAction(async ({ conversationId, id }: ConversationMessageModel) => {
    if (!(await confirmChatMessageRemoval(route))) return;
    await providers.read(conversationRepositoryProvider).deleteMessage(conversationId, id);
  }, failureToast('消息删除失败，请稍后重试'));
  return (message: ConversationMessageModel) => {
    // What waits will be sent; what was refused would stay for ever.
    const canRemove = message.deliveryState === 'sent' || message.deliveryState === 'failed';
    if (message.type === 'IMAGE') {
      const load = () => providers.read(chatMediaProvider(message.conversationId)).image(message);
      void showImageActions(route, load, canRemove ? () => remove.run(message) : undefined);
    } else if (canRemove) {
      void remove.run(message);
    }
  };
}
