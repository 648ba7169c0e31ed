/*
 * Prepares a direct chat with an account and then opens it, as one action that a button can run
 * and whose progress it can show.
 */
import { consultationEnabledProvider } from '#features/client-features/providers.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { failureToast } from '#shared/ui/toast/failure-toast.ts';
import { conversationsProvider } from '../application/conversations-controller.ts';
import { openConversation } from './open-conversation.ts';

const showError = failureToast('会话打开失败，请稍后重试');

/** What a button does that opens the chat with somebody; undefined while chats are switched off or there is nobody. */
export function useChatWith(accountId: string | undefined, showFailure = showError) {
  const providers = useProviders();
  const route = useRoute();
  const isEnabled = useValue(consultationEnabledProvider);
  // The conversation must be prepared first, since the page is opened with it. A failure in either
  // step goes to showFailure.
  const chat = useAction(async (id: string) => {
    await openConversation(route, await providers.notifier(conversationsProvider).prepareDirectChat(id));
  }, showFailure);
  // An empty account id counts as nobody too. The hooks above run in any case, which keeps their
  // order stable between renders.
  return isEnabled && accountId
    ? { open: () => void chat.run(accountId), isOpening: chat.isBusy }
    : undefined;
}
