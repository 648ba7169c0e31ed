/*
 * Draws an open conversation as a page with an app bar, the message list and a composer, which
 * gives way to a notice while the other person is blocked. Chat owns what the parts share: the
 * list handle, the display state and the send function. Messages draws the entries of that display
 * state, while the messages provider decides whether there is anything to draw yet. Sending and
 * scrolling meet in the display, which asks the list whether it is near its end and signals when
 * it should go there.
 */
import { type RefObject, useEffect, useRef, useState } from 'react';
import { type ConversationModel, isSentBy } from '#api/conversations-models.ts';
import { useVisibleConversation } from '#core/alerts/use-visible-conversation.ts';
import { signInProvider } from '#core/session/while-signed-in.ts';
import { localBlockedAccountIdsProvider } from '#features/account-blocks/providers.ts';
import { type NotifierProvider, notifier, useProviders, useValue } from '#runtime/providers/index.ts';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { ChatMediaPreparation } from '#shared/ui/chat/chat-media-preparation.tsx';
import { ChatNews } from '#shared/ui/chat/chat-news.tsx';
import type { ChatTextController } from '#shared/ui/chat/chat-text-controller.ts';
import { CorvaneChatAppBar, CorvaneChatDateSeparator } from '#shared/ui/chat/corvane-chat-chrome.tsx';
import { CorvaneChatComposer } from '#shared/ui/chat/corvane-chat-composer.tsx';
import { useChatInput } from '#shared/ui/chat/use-chat-input.ts';
import { useReadMarks } from '#shared/ui/chat/use-read-marks.ts';
import {
  CorvaneChatMessageList,
  type CorvaneChatMessageListHandle,
} from '#shared/ui/lists/corvane-chat-message-list.tsx';
import { CorvaneListLoadMoreFooter } from '#shared/ui/lists/corvane-list-load-more-footer.tsx';
import { CorvaneCircularProgress } from '#shared/ui/states/corvane-circular-progress.tsx';
import { ChatDisplay } from '../../application/chat-display.ts';
import { chatMessagesProvider, olderMessagesProvider } from '../../application/chat-messages.ts';
import { conversationsProvider } from '../../application/conversations-controller.ts';
import type { ChatEntry } from '../../domain/chat-entries.ts';
import styles from './chat.module.css';
import { ChatContext, useOpenChat } from './chat-context.ts';
import { ChatMessage } from './chat-message.tsx';
import { ChatSafetyMenu } from './chat-safety-menu.tsx';
import { useChatAttachments } from './use-chat-attachments.tsx';
import { useChatSending } from './use-chat-sending.ts';
import { useOpenedChat } from './use-opened-chat.ts';

/** An open conversation: its messages, and the bar to write the next one. */
export function Chat({ conversation, text }: { conversation: ConversationModel; text: ChatTextController }) {
  const { id, counterpart } = conversation;
  const providers = useProviders();
  const list = useRef<CorvaneChatMessageListHandle>(null);
  // It stays theirs while it moves out after a sign-out.
  const [accountId] = useState(() => providers.read(signInProvider)?.accountId ?? '');
  // Held in state so that one display lives as long as this component. The callback reads the
  // handle when it is called, because the list isn't mounted yet at this point. Without a list the
  // answer is true, as if the reader were at the newest message.
  const [displayProvider] = useState(() =>
    notifier('chatDisplay', () => new ChatDisplay(id, accountId, () => list.current?.isNearEnd() ?? true)),
  );
  // Selecting one boolean ties this to the other person of this chat, not to the whole set of
  // blocked ids.
  const isBlocked = useValue(localBlockedAccountIdsProvider, (ids) => ids.has(counterpart.id));
  // Used directly here because this component renders the context itself. The components below
  // read the same object with useOpenChat.
  const chat = useOpenedChat(conversation, displayProvider);
  useVisibleConversation(id);

  const display = providers.notifier(displayProvider);
  const send = useChatSending(display);
  const input = useChatInput({
    controller: text,
    // An opened panel takes room from the list, so the list is moved back to its end.
    onPanelOpened: () => list.current?.scrollToEnd(),
    voice: {
      purpose: '用于语音录制，采集你主动录制的声音，并在确认发送后上传。拒绝后无法录制语音。',
      startFailure: '录音失败，请稍后重试',
      sendFailure: '语音发送失败，请稍后重试',
      // One recording is one message, so the id that send creates is used as it is. Pictures and
      // videos go out in batches and get their own ids in useChatAttachments.
      onRecorded: ({ path, file, seconds: durationSeconds }) =>
        send((repository, messageId) =>
          repository.sendMedia(id, [
            { clientMessageId: messageId, type: 'AUDIO', file, path, durationSeconds },
          ]),
        ),
    },
  });
  const actions = useChatAttachments({
    conversationId: id,
    mode: chat.mode,
    display,
    send,
    closePanel: input.closePanels,
  });

  return (
    <ChatContext value={chat}>
      <CorvanePage
        scrollsInside
        bottomBar={
          isBlocked ? (
            <p className={styles.blocked}>你已拉黑对方，无法发送普通消息。可通过右上角菜单取消拉黑。</p>
          ) : (
            <CorvaneChatComposer
              controller={text}
              hintText="发消息"
              onSend={() =>
                void text.handOver((written) => send((_, messageId) => display.sendText(messageId, written)))
              }
              input={input}
              actions={actions}
            />
          )
        }
      >
        <CorvaneChatAppBar
          title={chat.counterpart.displayName}
          actions={
            <ChatSafetyMenu
              onBlockChanged={() => {
                // The input state belongs to Chat and not to the composer. Replacing the composer
                // with the blocked notice would therefore not end an open panel or a recording, so
                // both are ended here.
                input.closePanels();
                input.finishRecording(true);
                // The conversation list is loaded again after a block as well as after an unblock.
                void providers.notifier(conversationsProvider).reload();
              }}
            />
          }
        />
        <Messages list={list} conversationId={id} accountId={accountId} displayProvider={displayProvider} />
      </CorvanePage>
    </ChatContext>
  );
}

interface MessagesProps {
  conversationId: string;
  /**
   * Empty when nobody was signed in as the chat was opened.
   */
  accountId: string;
  displayProvider: NotifierProvider<ChatDisplay>;
  /**
   * Created by Chat, because the display and the input panels use the same handle. It is null
   * until the messages have loaded and the list is mounted.
   */
  list: RefObject<CorvaneChatMessageListHandle | null>;
}

function Messages({ conversationId, accountId, displayProvider, list }: MessagesProps) {
  const providers = useProviders();
  const messagesProvider = chatMessagesProvider(conversationId);
  const messages = useValue(messagesProvider);
  // What is drawn comes from the display and not straight from the loaded messages, so that new
  // ones can be held back and counted while somebody reads further up.
  const { entries, heldCount, waysToNewest, preparation } = useValue(displayProvider);
  const { ownAvatarUrl } = useOpenChat();
  const display = () => providers.notifier(displayProvider);
  const markRead = useReadMarks((through) =>
    providers.notifier(conversationsProvider).markRead(conversationId, through),
  );
  // The number works as a signal. The effect runs when it changes, so going from 1 to 2 scrolls
  // again, whereas the starting 0 leaves the list where it opened.
  useEffect(() => {
    if (waysToNewest > 0) list.current?.scrollToEnd({ animate: true });
  }, [waysToNewest, list]);

  // The value is checked before the error, so a failure doesn't take away messages that the
  // provider still holds. The button and the spinner are for a chat with nothing to show.
  if (!messages.hasValue) {
    return (
      <div className={styles.waiting}>
        {messages.hasError ? (
          <CorvaneButton type="text" label="重新加载" onPressed={() => providers.reset(messagesProvider)} />
        ) : (
          <CorvaneCircularProgress />
        )}
      </div>
    );
  }
  // Older messages load from two places: by nearing the start of the list, and by the button in
  // its header. ChatNews gets the newest loaded message that this account didn't send, taken from
  // the messages and not from the entries on display.
  return (
    <>
      <CorvaneChatMessageList
        ref={list}
        items={entries}
        itemKey={entryKey}
        itemBuilder={entryRow}
        header={<OlderMessages conversationId={conversationId} />}
        footer={preparation && <ChatMediaPreparation media={preparation} avatarUrl={ownAvatarUrl} />}
        padding="calc(var(--safe-top) + 64px) 8px 14px"
        onNearStart={() => void providers.notifier(olderMessagesProvider(conversationId)).load()}
        onEndReached={() => display().reveal()}
        onItemsInView={(seen) => markRead(seen.map(sequenceOf))}
        testId="chatMessages"
      />
      <ChatNews newest={messages.value?.messages.filter((message) => !isSentBy(message, accountId)).at(-1)} />
      {heldCount > 0 && (
        <CorvaneButton
          size="small"
          className={styles.newer}
          label={`${heldCount} 条新消息 ↓`}
          onPressed={() => display().goToNewest()}
          testId="chat-new-messages"
        />
      )}
    </>
  );
}

/**
 * Rows without a message have no sequence and count as 0. A day row followed by messages 41 and 42
 * is reported as 0, 41, 42.
 */
const sequenceOf = (entry: ChatEntry) => (entry.kind === 'message' ? entry.message.sequence : 0);
/**
 * These callbacks stand outside the component so that the list gets the same functions at each
 * render.
 */
const entryKey = ({ key }: ChatEntry) => key;
const entryRow = (entry: ChatEntry) =>
  entry.kind === 'day' ? <CorvaneChatDateSeparator label={entry.label} /> : <ChatMessage entry={entry} />;

/** Older messages come by themselves when somebody scrolls up; this says so, and how to go on after a failure. */
function OlderMessages({ conversationId }: { conversationId: string }) {
  const providers = useProviders();
  // Compares the count of loaded messages with the total: 30 of 75 offers the button, 75 of 75
  // doesn't. Before the first load the value is undefined and nothing is offered.
  const hasMore = useValue(
    chatMessagesProvider(conversationId),
    ({ value }) => value !== undefined && value.messages.length < value.total,
  );
  const { isLoading, error } = useValue(olderMessagesProvider(conversationId));
  const load = () => void providers.notifier(olderMessagesProvider(conversationId)).load();
  // Comes before the check for more, so that progress or a failure with its retry is shown in
  // place of the button.
  if (isLoading || error !== undefined) {
    return <CorvaneListLoadMoreFooter isLoading={isLoading} error={error} onRetry={load} />;
  }
  return (
    hasMore && (
      <div className={styles.older}>
        <CorvaneButton type="text" size="small" label="加载更早消息" onPressed={load} />
      </div>
    )
  );
}
