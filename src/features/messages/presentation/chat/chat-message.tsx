/*
 * Turns one chat entry into what is seen of it: a line by the platform, a bubble with words, or a
 * bubble around a drawing of its own. ChatMessage picks the outer shape and adds the reason for a
 * failure, while Bubble takes the avatars and actions from the open chat, so all of this has to be
 * rendered within ChatContext. How far a message has got is decided by hasStatus and drawn by
 * DeliveryStatus, which also sends a failed one again.
 */
import { clsx } from 'clsx';
import type { MouseEvent } from 'react';
import { type ConversationMessageModel, isPaymentReminder } from '#api/conversations-models.ts';
import assistantAvatar from '#assets/chat/corvane-assistant-avatar.svg';
import { FailureBoundary } from '#runtime/failure-boundary.tsx';
import { useProviders } from '#runtime/providers/index.ts';
import { chatPayloadText } from '#shared/format/chat-payload.ts';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { ChatDeliveryStatus } from '#shared/ui/chat/chat-delivery-status.tsx';
import { ChatMediaDeliveryOverlay } from '#shared/ui/chat/chat-media-delivery-overlay.tsx';
import { CorvaneChatBubble } from '#shared/ui/chat/corvane-chat-bubble.tsx';
import { CorvaneChatSystemMessage } from '#shared/ui/chat/corvane-chat-chrome.tsx';
import { failureToast } from '#shared/ui/toast/failure-toast.ts';
import { retryMessage } from '../../application/retry-message.ts';
import { type ChatMessageEntry, isOriginal } from '../../domain/chat-entries.ts';
import { conversationRepositoryProvider } from '../../domain/conversation-repository.ts';
import { useOpenChat } from './chat-context.ts';
import styles from './chat-message.module.css';
import { drawingOf } from './message-content.tsx';

/** One message of an open chat, with how far it has got and what can be done with it. */
export function ChatMessage({ entry }: { entry: ChatMessageEntry }) {
  const { message, isMine } = entry;
  if (message.type === 'SYSTEM') return <CorvaneChatSystemMessage text={message.content} />;
  // Only the sender sees why a message failed. The fallback below uses || since a reason of
  // nothing but spaces is trimmed to an empty string, which ?? would let through.
  if (!isMine || message.deliveryState !== 'failed') return <Bubble entry={entry} />;
  return (
    <>
      <Bubble entry={entry} />
      <p className={styles.failure}>{message.failureMessage?.trim() || '消息发送失败，请重试'}</p>
    </>
  );
}

function Bubble({ entry: { message, isMine, position } }: { entry: ChatMessageEntry }) {
  const { counterpart, ownAvatarUrl, openCounterpart, showActions } = useOpenChat();
  const isReminder = isPaymentReminder(message);
  const isUnsentGrant = message.type === 'COUPON_GRANT' && message.deliveryState !== 'sent';
  const isMedia = message.type === 'IMAGE' || message.type === 'VIDEO';
  // False when there is nothing to tell, which React draws as nothing.
  const status = isMine && hasStatus(message) && <DeliveryStatus message={message} overMedia={isMedia} />;
  // Shared by both kinds of bubble below, so that words and drawings get the same avatar, grouping
  // and menu.
  const frame = {
    isMine,
    avatarUrl: (isMine ? ownAvatarUrl : counterpart.avatarUrl) ?? message.sender?.avatarUrl,
    groupPosition: position,
    onAvatarTap: isMine || isReminder ? undefined : openCounterpart,
    className: clsx(
      styles.message,
      (position === 'top' || position === 'middle') && styles.followed,
      isMine && message.deliveryState === 'failed' && styles.failed,
    ),
    onContextMenu(event: MouseEvent) {
      // Keeps the browser's own menu from opening over the actions.
      event.preventDefault();
      showActions(message);
    },
  };
  // A coupon is drawn as a plain sentence until it is sent. With any state but failed, that
  // sentence says that it is on its way.
  const drawing = isUnsentGrant ? 'words' : drawingOf(message);
  if (drawing === 'words') {
    const grantText = message.deliveryState === 'failed' ? '优惠券未送达' : '优惠券发送中';
    return (
      <CorvaneChatBubble
        {...frame}
        text={isUnsentGrant ? grantText : message.content}
        deliveryStatus={status}
      />
    );
  }
  // The boundary lies inside the bubble, so its fallback, the plain content, replaces the drawing
  // alone and leaves avatar, status and menu in place.
  const content = (
    <FailureBoundary failed={() => message.content}>
      <drawing.Content message={message} isMine={isMine} />
    </FailureBoundary>
  );
  // A picture or video carries its status in the overlay, so the bubble gets none, or it would
  // show twice. What a reminder adds comes after the frame.
  return (
    <CorvaneChatBubble
      {...frame}
      surface={drawing.surface}
      deliveryStatus={!isMedia && status}
      {...(isReminder && { label: '澜栖汇小助手', avatar: <AssistantAvatar /> })}
    >
      {isMedia ? <ChatMediaDeliveryOverlay status={status}>{content}</ChatMediaDeliveryOverlay> : content}
    </CorvaneChatBubble>
  );
}

const AssistantAvatar = () => (
  <img
    className={styles.assistant}
    src={assistantAvatar}
    width={40}
    height={40}
    alt="澜栖汇小助手头像"
    data-testid="chatPaymentReminderAvatar"
  />
);

/** Whether a sender learns how far a message is: not once it has arrived, nor while that takes only a moment. */
function hasStatus(message: ConversationMessageModel) {
  const { type, deliveryState, clientMessageId, payload } = message;
  if (isOriginal(message) && deliveryState === 'uploading') return false;
  if (deliveryState === 'sent' || deliveryState === 'sending') return false;
  // A text that still waits shows nothing, other types do. From here on the message has failed.
  if (deliveryState !== 'failed') return type !== 'TEXT';
  // A failed coupon without a clientMessageId or templateId gets no status, and so no retry; the
  // line with the reason still appears below it. Every other failed type gets one.
  const canRetry = clientMessageId !== undefined && chatPayloadText(payload, 'templateId') !== undefined;
  return type !== 'COUPON_GRANT' || canRetry;
}

function DeliveryStatus({ message, overMedia }: { message: ConversationMessageModel; overMedia: boolean }) {
  const providers = useProviders();
  const { mode } = useOpenChat();
  const { type, deliveryState: state, clientMessageId, conversationId } = message;
  // The repository is read when the retry runs, not while drawing.
  const retry = useAction(
    () => retryMessage(providers.read(conversationRepositoryProvider), message, mode),
    failureToast('消息发送失败，请稍后重试'),
  );
  return (
    <ChatDeliveryStatus
      state={state}
      overMedia={overMedia}
      retrying={retry.isBusy}
      onRetry={state === 'failed' ? () => void retry.run() : undefined}
      uploadKey={type === 'VIDEO' && clientMessageId ? [conversationId, clientMessageId] : undefined}
    />
  );
}
