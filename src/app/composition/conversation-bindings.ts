import { ConversationsRealtimeClient } from '#api/realtime/conversations-realtime-client.ts';
import { OrderRealtimeClient } from '#api/realtime/order-realtime-client.ts';
import { chatMessageAlertCoordinatorProvider } from '#core/alerts/chat-message-alerts.ts';
import { messageSoundsProvider } from '#core/alerts/message-sounds.ts';
import { StateError } from '#core/errors/state-error.ts';
import { phoneNetworkEvents } from '#core/network/network-recovery.ts';
import { neverOpened, openedLater } from '#core/session/opened-later.ts';
import { signOutStepsProvider } from '#core/session/sign-out.ts';
import { whileSignedIn } from '#core/session/while-signed-in.ts';
import type { RemoteConversationRepository } from '#features/messages/data/remote-conversation-repository.ts';
import { conversationRepositoryProvider, conversationsProvider } from '#features/messages/providers.ts';
import { openConversation } from '#features/messages/routes.ts';
import { fetchedAhead } from '#runtime/fetch-ahead.ts';
import { lifecycle } from '#runtime/lifecycle.ts';
import { type Binding, fill, fillWith, overrideWith, type Ref } from '#runtime/providers/index.ts';
import {
  customerRefreshesProvider,
  notificationTargetsProvider,
  unsentProvider,
  workerRefreshesProvider,
} from '#shared/application/feature-slots.ts';
import type { Network } from './network-bindings.ts';

const nobodysConversations = neverOpened<RemoteConversationRepository>();

/** What people write each other. */
export function conversationBindings({
  endpoint,
  accessTokens,
  sessions,
  realtime,
}: Network): readonly Binding[] {
  const load = fetchedAhead(() => import('#features/messages/data/open-conversations.ts'));
  const conversations = whileSignedIn('accountConversations', (accountId, ref) => {
    const alerts = ref.read(chatMessageAlertCoordinatorProvider);
    const sounds = ref.read(messageSoundsProvider);
    return openedLater(async () =>
      (await load()).openConversations({
        accountId,
        endpoint,
        authorized: accessTokens.authorized,
        signedInId: async () => (await sessions.read())?.accountId,
        events: new ConversationsRealtimeClient(realtime),
        orderEvents: new OrderRealtimeClient(realtime),
        sounds,
        // A socket that comes back says nothing of an upload, which may be what has held it up.
        onNetwork: phoneNetworkEvents,
        isForeground: () => lifecycle.state === 'resumed',
        claimAlert: (messageId) => alerts.claimMessageAlert(messageId),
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
    fillWith(notificationTargetsProvider, (ref) => ({
      async conversation(conversationId) {
        const repository = ref.read(conversationRepositoryProvider);
        const conversation = await repository.conversation(conversationId);
        if (!conversation) throw new StateError('conversation unavailable');
        void repository.markRead(conversationId).catch(() => {});
        return (navigator) => openConversation(navigator, conversation);
      },
    })),
    fillWith(unsentProvider, (ref) => ({
      name: '没发出的消息',
      isThere: async () => (await ref.read(conversations)?.hasUnsent()) ?? false,
    })),
    fillWith(customerRefreshesProvider, refreshes),
    fillWith(workerRefreshesProvider, refreshes),
    fill(signOutStepsProvider, {
      clearAccount: async (accountId) =>
        (await import('#features/messages/data/remove-account.ts')).removeConversationsOf(accountId),
    }),
  ];
}
