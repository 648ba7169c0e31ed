/*
 * Draws the support chat and keeps it up to date while somebody looks at it. The page waits for
 * the conversation's id and its messages, then hands both to SupportChat, which joins composer,
 * attachments and message list. Text, voice and attachments share one send function, which gives
 * the drafts to the repository and scrolls to the end. Polling runs beside that, and its error
 * comes back through the news provider. Notices and Messages read the same failures, so that the
 * list leaves room for what is shown above it.
 */
import { useEffect, useMemo, useRef, useState, useSyncExternalStore } from 'react';
import { useVisibleConversation } from '#core/alerts/use-visible-conversation.ts';
import { errorText } from '#core/errors/error-text.ts';
import { accountProfileProvider } from '#features/profile/providers.ts';
import { lifecycle } from '#runtime/lifecycle.ts';
import { useIsTop } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { ChatMediaPreparation, type ChatPreparedMedia } from '#shared/ui/chat/chat-media-preparation.tsx';
import { ChatNews } from '#shared/ui/chat/chat-news.tsx';
import { ChatTextController } from '#shared/ui/chat/chat-text-controller.ts';
import { CorvaneChatAppBar } from '#shared/ui/chat/corvane-chat-chrome.tsx';
import { CorvaneChatComposer } from '#shared/ui/chat/corvane-chat-composer.tsx';
import { useChatInput } from '#shared/ui/chat/use-chat-input.ts';
import { useReadMarks } from '#shared/ui/chat/use-read-marks.ts';
import { useUnsentNotice } from '#shared/ui/chat/use-unsent-notice.ts';
import {
  CorvaneChatMessageList,
  type CorvaneChatMessageListHandle,
} from '#shared/ui/lists/corvane-chat-message-list.tsx';
import { CorvaneFetchErrorState } from '#shared/ui/states/corvane-fetch-error-state.tsx';
import { CorvaneProgress } from '#shared/ui/states/corvane-progress.tsx';
import {
  supportChatProvider,
  supportHistoryLengthProvider,
  supportMessagesProvider,
  supportNewsProvider,
  supportSummaryProvider,
} from '../application/support-chat.ts';
import {
  type SupportChatSnapshot,
  type SupportDraft,
  supportChatRepositoryProvider,
} from '../domain/support-chat-repository.ts';
import { type SupportEntry, supportEntries } from '../domain/support-entries.ts';
import { type OpenSupportChat, SupportChatContext, useOpenSupportChat } from './support-chat-context.ts';
import styles from './support-chat-page.module.css';
import { SupportMessageRow } from './support-message-row.tsx';
import { useSharedServiceAddress } from './use-shared-service-address.ts';
import { useSupportAttachments } from './use-support-attachments.ts';

const staff = '澜栖汇客服';

/** The chat with the staff of the platform. */
export function SupportChatPage() {
  const providers = useProviders();
  const opened = useValue(supportChatProvider);
  const { value: chat } = useValue(supportMessagesProvider);
  // What is written outlasts a failure that takes the chat's place.
  const [text] = useState(() => new ChatTextController());
  // While a retry is loading, the old error no longer counts, so the progress or a chat still at
  // hand shows instead of the error page.
  const hasFailed = opened.hasError && !opened.loading;
  if (!hasFailed && opened.value !== undefined && chat) {
    return <SupportChat conversationId={opened.value} chat={chat} text={text} />;
  }
  return (
    <CorvanePage scrollsInside>
      <CorvaneChatAppBar title={staff} />
      {hasFailed ? (
        <CorvaneFetchErrorState
          error={opened.error}
          title="客服消息加载失败"
          onRetry={() => providers.reset(supportChatProvider)}
        />
      ) : (
        <CorvaneProgress />
      )}
    </CorvanePage>
  );
}

/**
 * The page draws the chat only when both are at hand, so nothing below checks for a missing id or
 * snapshot.
 */
interface SupportChatProps {
  conversationId: string;
  chat: SupportChatSnapshot;
}

function SupportChat({ conversationId, chat, text }: SupportChatProps & { text: ChatTextController }) {
  const list = useRef<CorvaneChatMessageListHandle>(null);
  const [preparation, setPreparation] = useState<ChatPreparedMedia>();
  const ownAvatarUrl = useValue(accountProfileProvider, ({ value }) => value?.avatarUrl);
  const repository = useValue(supportChatRepositoryProvider);
  useVisibleConversation(conversationId);
  useNews();

  const tellUnsent = useUnsentNotice();
  /** Resolves to whether it is stored. */
  const send = async (...drafts: readonly SupportDraft[]) => {
    try {
      // All drafts of one call go to the repository together, in the order given. The end of the
      // list is sought only after that, and optionally, as the list may have gone meanwhile.
      await repository.send(conversationId, ...drafts);
      list.current?.scrollToEnd({ animate: true });
      return true;
    } catch (error) {
      // A refusal ends here as a notice and `false`, not as a rejection, so callers such as
      // `text.handOver` have to look at the result.
      tellUnsent(errorText(error, '暂时无法发送，请稍后重试'));
      return false;
    }
  };
  const input = useChatInput({
    controller: text,
    onPanelOpened: () => list.current?.scrollToEnd(),
    voice: {
      purpose: '用于录制你主动发送给客服的语音消息。',
      startFailure: '录音失败，请重试',
      sendFailure: '语音发送失败，请重试',
      // A recording becomes a draft like any other, so it gets the same scrolling and the same
      // notice on failure as a text.
      onRecorded: ({ path, file, seconds: durationSeconds }) =>
        send({ media: { type: 'AUDIO', path, file, durationSeconds } }),
    },
  });
  const attachments = useSupportAttachments({
    send,
    // Called without media, it takes the preparation row away from the foot of the list. Only a
    // new row scrolls the list, or its end would be sought again when the row goes.
    prepare(media) {
      setPreparation(media);
      if (media) list.current?.scrollToEnd();
    },
    closePanel: input.closePanels,
  });
  useSharedServiceAddress(conversationId, chat);

  const { isBusy, sendLocation } = attachments;
  // `sendLocation` may be another function after each render. Were it a dependency of the context
  // below, each new one would redraw the messages; through the ref the context stays the same and
  // still calls the latest.
  const latestSendLocation = useRef(sendLocation);
  // Without a list of dependencies this runs after every render that reaches the screen, so a tap
  // never calls a function from an earlier one.
  useEffect(() => {
    latestSendLocation.current = sendLocation;
  });
  // One object for as long as nothing changes, or every message would be drawn again.
  const context = useMemo(
    (): OpenSupportChat => ({
      conversationId,
      ownAvatarUrl,
      isBusy,
      chooseLocation: () => latestSendLocation.current(),
    }),
    [conversationId, ownAvatarUrl, isBusy],
  );
  // The name shows only while the conversation is ACTIVE and has one. With any other status, or
  // without a name, the general title stands.
  const { status, assignedAdminDisplayName: admin } = chat.conversation;
  return (
    <SupportChatContext value={context}>
      <CorvanePage
        scrollsInside
        bottomBar={
          <CorvaneChatComposer
            controller={text}
            hintText="发消息"
            maxLength={2000}
            onSend={() => void text.handOver((written) => send({ text: written }))}
            input={input}
            actions={attachments.actions}
          />
        }
      >
        <CorvaneChatAppBar title={status === 'ACTIVE' && admin ? `客服 · ${admin}` : staff} />
        <Notices chat={chat} />
        <Messages chat={chat} conversationId={conversationId} list={list} preparation={preparation} />
        <ChatNews newest={chat.messages.filter(({ senderType }) => senderType !== 'CUSTOMER').at(-1)} />
      </CorvanePage>
    </SupportChatContext>
  );
}

const pauseMs = 3000;

/** Nothing tells the app of an answer, so it asks for as long as the person looks. */
function useNews() {
  const providers = useProviders();
  const isTop = useIsTop();
  const isInFront = useSyncExternalStore(lifecycle.listen, () => lifecycle.state === 'resumed');
  useEffect(() => {
    // Both must hold: the page may be on top while the app is in the background, or be covered
    // while the app is in front. When both hold again, the effect starts anew.
    if (!isTop || !isInFront) return;
    // `fetch` is taken off its notifier and handed to the timer as it is, so it must work without
    // `this`.
    const { fetch } = providers.notifier(supportNewsProvider);
    // The timer first fires after a whole pause, so without this call an answer would show three
    // seconds late on opening or coming back.
    void fetch();
    const timer = setInterval(fetch, pauseMs);
    // Runs not only when the page closes, but also when another page covers it or the app leaves
    // the front.
    return () => {
      clearInterval(timer);
      // What was just sent is the last line there.
      providers.invalidate(supportSummaryProvider);
    };
  }, [providers, isTop, isInFront]);
}

/**
 * Used by Notices to show the failures and by Messages to make room for them, so that both go by
 * the same condition.
 */
function useFailures(chat: SupportChatSnapshot) {
  const { error } = useValue(supportNewsProvider);
  // An automatic location has no row in the chat, so its failure could be seen nowhere else. The
  // first failed one is taken, and the retry in Notices is for that message alone.
  const unshared = chat.pending.find(({ location, failure }) => location?.automatic && failure !== undefined);
  return { error, unshared, hasAny: error !== undefined || unshared !== undefined };
}

/** What couldn't be done, with the way to try again. */
function Notices({ chat }: { chat: SupportChatSnapshot }) {
  const providers = useProviders();
  const { error, unshared } = useFailures(chat);
  return (
    <div className={styles.notices}>
      {error !== undefined && (
        <Notice
          text={errorText(error, '暂时无法连接，请稍后重试')}
          onRetry={() => void providers.notifier(supportNewsProvider).fetch()}
        />
      )}
      {unshared && (
        <Notice
          text="服务地址同步失败"
          onRetry={() => void providers.read(supportChatRepositoryProvider).retry(unshared.clientMessageId)}
        />
      )}
    </div>
  );
}

const Notice = ({ text, onRetry }: { text: string; onRetry: () => void }) => (
  <div className={styles.notice} role="status">
    {text}
    <CorvaneButton type="text" size="small" label="重试" onPressed={onRetry} />
  </div>
);

/** They don't fill the screen, so the notices would hide the first of them. */
const fewEntries = 6;

interface MessagesProps extends SupportChatProps {
  list: React.RefObject<CorvaneChatMessageListHandle | null>;
  preparation: ChatPreparedMedia | undefined;
}

function Messages({ conversationId, chat, list, preparation }: MessagesProps) {
  const providers = useProviders();
  // A new snapshot rebuilds the array, but `supportEntries` gives the same entry object for the
  // same message, so unchanged rows can be recognized.
  const entries = useMemo(() => supportEntries(chat), [chat]);
  const { hasAny: hasNotices } = useFailures(chat);
  // While the messages load, the button for earlier ones has no handler, so a second tap can't
  // extend the history again.
  const isLoadingEarlier = useValue(supportMessagesProvider, ({ loading }) => loading);
  const { ownAvatarUrl } = useOpenSupportChat();
  // Takes the sequence up to which messages were seen and passes on what the repository answers.
  // The summary is invalidated only after that, or it could be read again from before the mark.
  // Rows not yet confirmed come in with sequence 0.
  const markRead = useReadMarks(async (through) => {
    const known = await providers.read(supportChatRepositoryProvider).markRead(conversationId, through);
    providers.invalidate(supportSummaryProvider);
    return known;
  });
  return (
    <CorvaneChatMessageList
      ref={list}
      items={entries}
      itemKey={entryKey}
      itemBuilder={entryRow}
      header={
        <>
          {hasNotices && entries.length < fewEntries && <div className={styles.belowNotices} />}
          {chat.hasEarlier && (
            <div className={styles.earlier}>
              <CorvaneButton
                type="text"
                size="small"
                label={isLoadingEarlier ? '加载中…' : '加载更早消息'}
                onPressed={
                  isLoadingEarlier
                    ? undefined
                    : () => providers.notifier(supportHistoryLengthProvider).extend()
                }
              />
            </div>
          )}
        </>
      }
      footer={preparation && <ChatMediaPreparation media={preparation} avatarUrl={ownAvatarUrl} />}
      padding="calc(var(--safe-top) + 68px) 16px 4px"
      onItemsInView={(seen) => markRead(seen.map(({ message }) => message.sequence))}
      testId="supportMessages"
    />
  );
}

/**
 * The key is the client's own id where there is one, so a row keeps its place in the list when its
 * pending message is replaced by the confirmed one. Like `entryRow` it lies outside the component,
 * so the list gets the same function at each render.
 */
const entryKey = ({ key }: SupportEntry) => key;
const entryRow = (entry: SupportEntry) => <SupportMessageRow entry={entry} />;
