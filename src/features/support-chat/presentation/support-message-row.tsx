/*
 * Draws one support message from a `SupportEntry`, which pairs the message with its pending state
 * while it hasn't been delivered. A system message becomes a plain notice; anything else goes to
 * `Bubble`, which shows either the text or a surface that holds the message's own content.
 * Delivery status and removal both derive from `pending`, and both reach the repository by
 * `clientMessageId`. `Bubble` also needs the open chat's context, for the customer's avatar and
 * the conversation id.
 */
import { memo } from 'react';
import type { SupportMessage } from '#api/support-chat-models.ts';
import { FailureBoundary } from '#runtime/failure-boundary.tsx';
import { lookupTable } from '#runtime/lookup-table.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders } from '#runtime/providers/index.ts';
import { confirmChatMessageRemoval } from '#shared/presentation/confirm-chat-message-removal.ts';
import { CorvaneSupportAvatar } from '#shared/ui/account/corvane-support-avatar.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { ChatDeliveryStatus } from '#shared/ui/chat/chat-delivery-status.tsx';
import { ChatMediaDeliveryOverlay } from '#shared/ui/chat/chat-media-delivery-overlay.tsx';
import { CorvaneChatBubble, type CorvaneChatBubbleSurface } from '#shared/ui/chat/corvane-chat-bubble.tsx';
import { CorvaneChatSystemMessage } from '#shared/ui/chat/corvane-chat-chrome.tsx';
import { supportChatRepositoryProvider } from '../domain/support-chat-repository.ts';
import type { SupportEntry } from '../domain/support-entries.ts';
import { useOpenSupportChat } from './support-chat-context.ts';
import { buildSupportChatText } from './support-chat-text.tsx';
import { SupportMessageContent } from './support-message-content.tsx';
import styles from './support-message-row.module.css';

/**
 * `TEXT` has no entry, so `Bubble` finds no surface for it and takes its text branch. A new
 * message type does the same until it is added here.
 */
const surfaces = lookupTable<CorvaneChatBubbleSurface>({
  AUDIO: 'text',
  IMAGE: 'media',
  VIDEO: 'media',
  ORDER: 'softCard',
  WORKER_RECOMMENDATION: 'softCard',
  LOCATION: 'softCard',
  LOCATION_REQUEST: 'card',
});

/** One message of the chat, with how far it has got. */
export const SupportMessageRow = memo(function SupportMessageRow({ entry }: { entry: SupportEntry }) {
  const { message, pending } = entry;
  // Has to stay above the return for system messages, because React needs the same hooks on each
  // render.
  const remove = useRemoval(entry);
  if (message.type === 'SYSTEM') return <CorvaneChatSystemMessage text={message.content} />;
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: a long press, which phones report as the wish for a menu
    <div
      className={styles.message}
      onContextMenu={
        remove &&
        ((event) => {
          // Keeps the browser's own menu from opening along with the confirmation. Without
          // `remove` there is no handler at all, so other messages keep that menu.
          event.preventDefault();
          remove();
        })
      }
    >
      <Bubble entry={entry} />
      {pending?.failure && <p className={styles.failure}>{pending.failure}</p>}
    </div>
  );
});

function Bubble({ entry }: { entry: SupportEntry }) {
  const { message } = entry;
  const { ownAvatarUrl } = useOpenSupportChat();
  const isMine = message.senderType === 'CUSTOMER';
  // Undefined for two reasons: the type has no surface, or its data is missing. An `ORDER` without
  // `payload` therefore shows `message.content` in a text bubble instead of an empty card.
  const surface = hasOwnContent(message) ? surfaces[message.type] : undefined;
  const status = useDeliveryStatus(entry);
  const frame = {
    isMine,
    ...(isMine ? { avatarUrl: ownAvatarUrl } : { avatar: <CorvaneSupportAvatar size={40} /> }),
    label: staffLabel(message, surface !== undefined),
  };
  if (!surface) {
    return (
      <CorvaneChatBubble
        {...frame}
        text={message.content}
        textBuilder={message.type === 'TEXT' ? buildSupportChatText : undefined}
        deliveryStatus={status()}
      />
    );
  }
  const content = (
    <FailureBoundary failed={() => message.content}>
      <SupportMessageContent entry={entry} />
    </FailureBoundary>
  );
  // A picture or video carries its status in the overlay, so the bubble gets `false` for it;
  // otherwise the status would appear twice.
  return (
    <CorvaneChatBubble {...frame} surface={surface} deliveryStatus={surface !== 'media' && status()}>
      {surface === 'media' ? (
        <ChatMediaDeliveryOverlay status={status({ overMedia: true })}>{content}</ChatMediaDeliveryOverlay>
      ) : (
        content
      )}
    </CorvaneChatBubble>
  );
}

/** What the backend doesn't describe as it should reads like a text. */
function hasOwnContent({ type, payload, location, recommendation }: SupportMessage) {
  if (type === 'ORDER') return payload !== undefined;
  if (type === 'LOCATION') return location !== undefined;
  // Types without a check of their own pass, `TEXT` included; for those the surface table decides.
  return type !== 'WORKER_RECOMMENDATION' || recommendation !== undefined;
}

function staffLabel({ senderType, senderDisplayName }: SupportMessage, hasContent: boolean) {
  // An `ADMIN` is labelled on text and cards alike, another sender that isn't the customer only on
  // a message with a surface.
  if (senderType === 'CUSTOMER' || (senderType !== 'ADMIN' && !hasContent)) return undefined;
  const name = senderDisplayName?.trim();
  // A name of nothing but spaces is trimmed to an empty string and gets the general label too.
  return name ? `客服 · ${name}` : '澜栖汇客服';
}

/** What the sender learns of a message on its way; texts and places are there too soon for that. */
function useDeliveryStatus({ pending }: SupportEntry) {
  const providers = useProviders();
  const { conversationId } = useOpenSupportChat();
  const retry = useAction((clientMessageId: string) =>
    providers.read(supportChatRepositoryProvider).retry(clientMessageId),
  );
  // Returns a function, not an element, so that `Bubble` can choose where the status goes while
  // the hooks above still run once per render.
  return ({ overMedia = false } = {}) => {
    // A pending text without an attachment stays silent until it fails; from then on it shows the
    // failed state with a retry.
    if (!pending || (!pending.attachment && pending.failure === undefined)) return undefined;
    const { clientMessageId, attachment, failure, isOriginal } = pending;
    // Its picture says that it is being made ready.
    if (isOriginal && attachment?.mediaType === 'VIDEO' && failure === undefined) return undefined;
    return (
      <ChatDeliveryStatus
        state={failure === undefined ? 'uploading' : 'failed'}
        overMedia={overMedia}
        onRetry={() => void retry.run(clientMessageId)}
        uploadKey={attachment?.mediaType === 'VIDEO' ? [conversationId, clientMessageId] : undefined}
      />
    );
  };
}

/** Returns how to remove a message that wasn't sent: it would stay for ever. */
function useRemoval({ pending }: SupportEntry) {
  const providers = useProviders();
  const route = useRoute();
  const remove = useAction(async (clientMessageId: string) => {
    // Declining ends here, and the failed message stays in the chat.
    if (!(await confirmChatMessageRemoval(route))) return;
    await providers.read(supportChatRepositoryProvider).discard(clientMessageId);
  });
  // One test covers both a message that isn't pending and one still on its way: neither can be
  // removed, only one that has failed.
  return pending?.failure === undefined ? undefined : () => void remove.run(pending.clientMessageId);
}
