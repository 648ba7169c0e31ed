import { ConversationsRealtimeClient } from '#api/realtime/conversations-realtime-client.ts';
import { OrderRealtimeClient } from '#api/realtime/order-realtime-client.ts';
import { phoneNetworkEvents } from '#core/network/network-recovery.ts';
import { neverOpened, openedLater } from '#core/session/opened-later.ts';
import { signOutStepsProvider } from '#core/session/sign-out.ts';
import { whileSignedIn } from '#core/session/while-signed-in.ts';
import type { RemoteConversationRepository } from '#features/messages/data/remote-conversation-repository.ts';
import { conversationRepositoryProvider, conversationsProvider } from '#features/messages/providers.ts';
import { fetchedAhead } from '#runtime/fetch-ahead.ts';
import { type Binding, fill, fillWith, overrideWith, type Ref } from '#runtime/providers/index.ts';
import {
  customerRefreshesProvider,
  unsentMessagesProvider,
  workerRefreshesProvider,
} from '#shared/application/feature-slots.ts';
import { failureToast } from '#shared/ui/toast/failure-toast.ts';
import { accountChat } from './account-chat.ts';
import type { Network } from './network-bindings.ts';

const nobodysConversations = neverOpened<RemoteConversationRepository>();

/** What people write each other. */
export function conversationBindings(network: Network): readonly Binding[] {
  const load = fetchedAhead(() => import('#features/messages/data/open-conversations.ts'));
  const loadRemoval = fetchedAhead(() => import('#features/messages/data/remove-account.ts'));
  const conversations = whileSignedIn('accountConversations', (accountId, ref) => {
    const parts = accountChat(ref, accountId, network);
    return openedLater(load, ({ openConversations }) =>
      openConversations({
        ...parts,
        events: new ConversationsRealtimeClient(network.realtime),
        orderEvents: new OrderRealtimeClient(network.realtime),
        onFull: failureToast(),
        // A socket that comes back says nothing of an upload, which may be what has held it up.
        onNetwork: phoneNetworkEvents,
      }),
    );
  });
  const refreshes = (ref: Ref) => ({
    resume() {
      if (ref.exists(conversationsProvider)) void ref.notifier(conversationsProvider).resume();
    },
  });
  return [
    overrideWith(conversationRepositoryProvider, (ref) => ref.watch(conversations) ?? nobodysConversations),
    fillWith(
      unsentMessagesProvider,
      (ref) => async () => (await ref.read(conversations)?.hasUnsent()) ?? false,
    ),
    fillWith(customerRefreshesProvider, refreshes),
    fillWith(workerRefreshesProvider, refreshes),
    fill(signOutStepsProvider, {
      loadCode: loadRemoval,
      clearAccount: async (accountId) => (await loadRemoval()).removeConversationsOf(accountId),
    }),
  ];
}
