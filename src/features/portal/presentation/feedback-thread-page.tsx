/*
 * Shows the conversation about one feedback or fee appeal and lets the customer reply until it is
 * closed. The opened model gives only the id and whether it is an appeal; the messages, status and
 * attachments come from the thread provider, which both the list and the reply bar depend on. A
 * reply goes out through the application layer, and once that succeeds the page scrolls the list
 * to its end. When the push of the page settles, the feedback list is invalidated.
 */
import { clsx } from 'clsx';
import { useRef, useState } from 'react';
import type { PortalFeedbackMessageModel, PortalFeedbackModel } from '#api/portal-models.ts';
import type { Navigator } from '#runtime/navigation/index.ts';
import { type Providers, useProviders, useValue } from '#runtime/providers/index.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { CorvaneCell } from '#shared/ui/cells/corvane-cell.tsx';
import { CorvaneCellTrailing } from '#shared/ui/cells/corvane-cell-trailing.tsx';
import { ChatTextController } from '#shared/ui/chat/chat-text-controller.ts';
import { CorvaneChatComposer } from '#shared/ui/chat/corvane-chat-composer.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import {
  CorvaneChatMessageList,
  type CorvaneChatMessageListHandle,
} from '#shared/ui/lists/corvane-chat-message-list.tsx';
import { Loaded } from '#shared/ui/states/loaded.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { feedbackListProvider, feedbackThreadProvider, replyToFeedback } from '../application/feedback.ts';
import { isFromStaff } from '../domain/feedback-texts.ts';
import { AppealMessage, AppealSummary } from './appeal.tsx';
import { AttachmentPictures } from './attachment-picture.tsx';
import { CorvaneFeedbackStyle } from './corvane-feedback-style.ts';
import styles from './feedback-thread-page.module.css';

/** What was said about a feedback, and the field to say more. The list knows how it stands afterwards. */
export async function openFeedbackThread(
  navigator: Navigator,
  providers: Providers,
  feedback: PortalFeedbackModel,
) {
  // The order matters: invalidating before the push has settled would miss replies sent while the
  // thread is open. If the push rejects, the list is not invalidated.
  await navigator.push(<FeedbackThreadPage opened={feedback} />, { name: 'feedbackThread' });
  providers.invalidate(feedbackListProvider);
}

function FeedbackThreadPage({ opened }: { opened: PortalFeedbackModel }) {
  // Null until the thread has loaded and the list is mounted, which is why the scrolling after a
  // reply uses an optional call.
  const list = useRef<CorvaneChatMessageListHandle>(null);
  // Read from the opened model and not from the thread, so the title is right while the thread is
  // still loading.
  const isAppeal = opened.category === 'APPEAL';
  const thread = feedbackThreadProvider(opened.id);
  // Undefined as long as there is no loaded value, so the reply field appears only once the thread
  // is known to be open.
  const status = useValue(thread, ({ value }) => value?.status);
  return (
    <CorvanePage
      appBar={<CorvaneAppBar title={isAppeal ? '费用申诉详情' : '反馈详情'} />}
      backgroundColor={CorvaneFeedbackStyle.background}
      bottomBar={
        status &&
        status !== 'CLOSED' && (
          <Reply
            id={opened.id}
            isAppeal={isAppeal}
            onSent={() => list.current?.scrollToEnd({ animate: true })}
          />
        )
      }
      scrollsInside
    >
      <Loaded from={thread} failure="工单加载失败">
        {(feedback) => (
          <CorvaneChatMessageList
            ref={list}
            items={feedback.messages.map((message, place) => ({ message, place, isAppeal }))}
            itemKey={entryKey}
            itemBuilder={entryRow}
            header={<About feedback={feedback} isAppeal={isAppeal} />}
            // Without a field below it, the list ends beneath the gesture bar.
            padding={`12px max(16px, 50% - 320px) ${feedback.status === 'CLOSED' ? 'calc(12px + var(--safe-bottom))' : '0'}`}
            // The decision stands at the top.
            follows={!feedback.resolution}
          />
        )}
      </Loaded>
    </CorvanePage>
  );
}

/**
 * What one row needs. The row builder stands outside the page and sees none of its variables, so
 * whether it is an appeal travels with every message.
 */
interface Entry {
  readonly message: PortalFeedbackMessageModel;
  /** Messages are only ever added at the end. */
  readonly place: number;
  readonly isAppeal: boolean;
}

/**
 * The first message has the key '0'. This holds only while messages are appended; one inserted at
 * the front would shift every key to another message.
 */
const entryKey = ({ place }: Entry) => String(place);

/**
 * Defined at module level, so it is the same function on every render and rows need not be rebuilt
 * for a new one.
 */
const entryRow = ({ message, isAppeal }: Entry) => (
  <div className={styles.message}>
    {isAppeal ? <AppealMessage message={message} /> : <FeedbackMessage message={message} />}
  </div>
);

/** What stands above the messages. */
const About = ({ feedback, isAppeal }: { feedback: PortalFeedbackModel; isAppeal: boolean }) => (
  <div className={styles.about}>
    {isAppeal && <AppealSummary appeal={feedback} />}
    {feedback.contactMasked && (
      <CorvaneSurfaceCard>
        <CorvaneCell
          leading={<CorvaneIcon icon="contact" size={20} />}
          title="预留联系方式"
          trailing={<CorvaneCellTrailing value={feedback.contactMasked} />}
        />
      </CorvaneSurfaceCard>
    )}
    {feedback.attachments.length > 0 && (
      <CorvaneSurfaceCard padding={16}>
        <CorvaneText as="h2" variant="itemTitle">
          {isAppeal ? '申诉凭证' : '反馈图片'}
        </CorvaneText>
        <AttachmentPictures
          attachments={feedback.attachments.map(({ id }) => ({
            kind: 'feedback',
            ownerId: feedback.id,
            id,
          }))}
        />
      </CorvaneSurfaceCard>
    )}
    {isAppeal && feedback.messages.length > 0 && (
      <CorvaneText as="h2" variant="itemTitle">
        沟通记录
      </CorvaneText>
    )}
  </div>
);

/**
 * Mounted only while the status is known and not CLOSED. The controller lives in its state, so a
 * draft is gone once the field is unmounted.
 */
function Reply({ id, isAppeal, onSent }: { id: string; isAppeal: boolean; onSent: () => void }) {
  const providers = useProviders();
  // The initializer runs once. A controller made on every render would lose what has been typed.
  const [text] = useState(() => new ChatTextController());
  // Scrolling waits for the reply to succeed; when it fails, onSent is not called and the list
  // stays where it is.
  const sending = useAction(async (content: string) => {
    await replyToFeedback(providers, { id, content });
    onSent();
  });
  return (
    <div className={styles.reply}>
      <CorvaneChatComposer
        controller={text}
        hintText={isAppeal ? '补充说明或回复平台' : '回复客服'}
        sending={sending.isBusy}
        onSend={() => void text.handOver(sending.run)}
      />
    </div>
  );
}

/**
 * Messages from staff carry the sender's name, or '平台客服' when it is null or undefined. The
 * customer's own have no name and get the other bubble style.
 */
const FeedbackMessage = ({ message }: { message: PortalFeedbackMessageModel }) => (
  <CorvaneSurfaceCard
    padding="10px 14px"
    className={clsx(styles.bubble, !isFromStaff(message) && styles.mine)}
  >
    {isFromStaff(message) && (
      <CorvaneText as="p" variant="secondary">
        {message.senderName ?? '平台客服'}
      </CorvaneText>
    )}
    {message.content}
  </CorvaneSurfaceCard>
);
