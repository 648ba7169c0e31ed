/*
 * Decides for each kind of push notification what has to be loaded and which page it leads to. A
 * target's load returns a function that opens the page, returns undefined if nothing is to open,
 * or throws if what the notification names cannot be had. The table at the end picks the target by
 * type, and two types share the one for conversations.
 */
import { clientDeviceGroupProvider } from '#core/config/client-device-group.ts';
import { StateError } from '#core/errors/state-error.ts';
import {
  clientFeatureSettingsProvider,
  consultationEnabledProvider,
} from '#features/client-features/providers.ts';
import { conversationRepositoryProvider } from '#features/messages/providers.ts';
import { openConversation } from '#features/messages/routes.ts';
import { orderDetailFor } from '#features/order-pages/routes.ts';
import type { NotificationTarget } from '#features/push/domain/notification-target.ts';
import { supportChatRepositoryProvider, supportSummaryProvider } from '#features/support-chat/providers.ts';
import { openSupportChat } from '#features/support-chat/routes.ts';
import { lookupTable } from '#runtime/lookup-table.ts';
import { asyncProvider } from '#runtime/providers/index.ts';

const order: NotificationTarget = {
  subject: '订单',
  async load(ref, { orderId }, role) {
    // The role is asked for but not entered here, so an order that fails to load leaves the person
    // in the role they had.
    return orderId ? orderDetailFor(ref, await role.mode(), orderId) : undefined;
  },
};

const conversation: NotificationTarget = {
  subject: '会话',
  async load(ref, { conversationId }, role) {
    // The provider is declared further down, which works because it is read when load runs and not
    // while the module is evaluated.
    const isEnabled = () => ref.outcome(consultationAnswerProvider);
    // Entering the role comes last, so a missing id or chats that are switched off do not change
    // it.
    if (!conversationId || !(await isEnabled()) || !(await role.enter())) return undefined;
    const repository = ref.read(conversationRepositoryProvider);
    const conversation = await repository.conversation(conversationId);
    if (!conversation) throw new StateError('conversation unavailable');
    // Asked again because changing the role and loading take time, in which chats may have been
    // switched off. Nothing is marked as read in that case.
    if (!(await isEnabled())) return undefined;
    // Whether that could be noted down keeps nobody from it.
    void repository.markRead(conversationId).catch(() => {});
    return (navigator) => openConversation(navigator, conversation);
  },
};

const support: NotificationTarget = {
  subject: '客服会话',
  async load(ref, { supportConversationId }) {
    if (!supportConversationId) return undefined;
    const repository = ref.read(supportChatRepositoryProvider);
    // One that this device knows waits for no network.
    const isKnown = (await repository.storedConversationId()) === supportConversationId;
    // If there is no summary, undefined is compared with the id, so that ends in the error as
    // well.
    if (!isKnown && (await repository.summary())?.id !== supportConversationId) {
      throw new StateError('support conversation unavailable');
    }
    // The summary held so far may be older than the message that was announced.
    ref.invalidate(supportSummaryProvider);
    return openSupportChat;
  },
};

/** Where notifications lead, by their `type`. Any other one is ignored. */
export const notificationTargets = lookupTable<NotificationTarget>({
  ORDER_CHANGED: order,
  MESSAGE_RECEIVED: conversation,
  CONVERSATION_MESSAGE: conversation,
  SUPPORT_MESSAGE: support,
});

/** Whether chats are switched on. An app that a push has started knows only after a while. */
const consultationAnswerProvider = asyncProvider('consultationAnswer', async (ref) => {
  // Both answers have to be there before the switch is read; watching it then lets a later change
  // reach this provider.
  await ref.need(clientFeatureSettingsProvider);
  await ref.need(clientDeviceGroupProvider);
  return ref.watch(consultationEnabledProvider);
});
