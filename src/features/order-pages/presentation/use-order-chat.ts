import { consultationEnabledProvider } from '#features/client-features/providers.ts';
import { showOrderFailure } from '#features/orders/views.ts';
import { useNavigator } from '#runtime/navigation/index.ts';
import { useValue } from '#runtime/providers/index.ts';
import { useLaterPage } from '#shared/application/feature-slots.ts';
import { useAction } from '#shared/ui/buttons/use-action.ts';

/** Opens the chat with the other side of an order; nothing where there is none to be had. */
export function useOrderChat(accountId: string | undefined) {
  const navigator = useNavigator();
  const openChat = useLaterPage('chat');
  const isEnabled = useValue(consultationEnabledProvider);
  const chat = useAction(async () => accountId && openChat?.(navigator, accountId), showOrderFailure);
  return openChat && isEnabled && accountId ? () => void chat.run() : undefined;
}
