import { errorText } from '#core/errors/error-text.ts';
import { consultationEnabledProvider } from '#features/client-features/providers.ts';
import { type Navigator, useNavigator } from '#runtime/navigation/index.ts';
import { type Providers, useProviders, useValue } from '#runtime/providers/index.ts';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { conversationsProvider } from '../application/conversations-controller.ts';
import { openConversation } from './open-conversation.ts';

/** The chat with somebody, whether the two have written to each other or not. */
export async function openChatWith(providers: Providers, navigator: Navigator, accountId: string) {
  const conversation = await providers.notifier(conversationsProvider).prepareDirectChat(accountId);
  await openConversation(navigator, conversation);
}

const showError = (error: unknown) => CorvaneToast.show(errorText(error, '会话打开失败，请稍后重试'));

/** What a button does that leads there; undefined while chats are switched off or there is nobody. */
export function useChatWith(accountId: string | undefined, showFailure = showError) {
  const providers = useProviders();
  const navigator = useNavigator();
  const isEnabled = useValue(consultationEnabledProvider);
  const chat = useAction((id: string) => openChatWith(providers, navigator, id), showFailure);
  return isEnabled && accountId
    ? { open: () => void chat.run(accountId), isOpening: chat.isBusy }
    : undefined;
}
