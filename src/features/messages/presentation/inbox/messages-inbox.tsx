/*
 * Shows what `conversationsProvider` holds as a list that filters, refreshes and loads more, with
 * the platform's rows as its header. Components read through `useValue`, while loading more,
 * reloading and deleting go through the provider's notifier. The query filters just the
 * conversations loaded so far and isn't sent anywhere from here. A tap on a row opens its
 * conversation; a swipe action deletes it after a confirmation.
 */
import { useEffect } from 'react';
import type { ConversationModel } from '#api/conversations-models.ts';
import { supportSummaryProvider } from '#features/support-chat/providers.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import type { AppMode } from '#shared/application/app-mode.ts';
import { hasMore } from '#shared/application/paginated-list.ts';
import { todayProvider } from '#shared/application/today.ts';
import { clockText, dateText } from '#shared/format/dates.ts';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { showCorvaneCupertinoActionSheet } from '#shared/ui/dialogs/show-corvane-cupertino-action-sheet.tsx';
import { CorvaneListView } from '#shared/ui/lists/corvane-list-view.tsx';
import { CorvaneEmpty } from '#shared/ui/states/corvane-empty.tsx';
import { CorvaneFetchErrorState } from '#shared/ui/states/corvane-fetch-error-state.tsx';
import { CorvaneSwipeActionCell } from '#shared/ui/swipe/corvane-swipe-action-cell.tsx';
import { CorvaneSwipeActionGroup } from '#shared/ui/swipe/corvane-swipe-action-group.tsx';
import { requestToast } from '#shared/ui/toast/failure-toast.ts';
import { conversationsProvider } from '../../application/conversations-controller.ts';
import { openConversation, preloadConversation } from '../open-conversation.ts';
import { CorvaneChatListTile, chatListSeparator } from './corvane-chat-list-tile.tsx';
import { CorvaneInboxSkeleton } from './corvane-inbox-skeleton.tsx';
import { InboxEntries } from './inbox-entries.tsx';

/** The person's conversations, beneath the ways to the platform. `query` is in lower case. */
export function MessagesInbox({ mode, query }: { mode: AppMode; query: string }) {
  const providers = useProviders();
  const conversations = useValue(conversationsProvider);
  // The empty dependencies tie this to the mount, so typing a query doesn't run it again.
  useEffect(preloadConversation, []);
  // Without a value `items` stays undefined instead of becoming an empty array, which keeps "not
  // loaded yet" apart from "nothing found". The placeholder is for the first case, `empty` for the
  // second.
  const { value: list } = conversations;
  // A function, so that the notifier is looked up when a handler runs and not during rendering.
  const controller = () => providers.notifier(conversationsProvider);
  return (
    <CorvaneSwipeActionGroup>
      <CorvaneListView
        header={<InboxEntries mode={mode} />}
        items={list?.items.filter((conversation) => matches(conversation, query))}
        itemKey={conversationId}
        itemBuilder={conversationRow}
        padding="0 max(0px, 50% - 320px)"
        separator={chatListSeparator}
        rowHeight={72}
        placeholder={
          conversations.hasError ? (
            <CorvaneFetchErrorState
              error={conversations.error}
              title="消息加载失败"
              onRetry={() => providers.reset(conversationsProvider)}
            />
          ) : (
            <CorvaneInboxSkeleton />
          )
        }
        empty={
          query ? (
            <CorvaneEmpty fullPage type="search" title="未找到会话" />
          ) : (
            <CorvaneEmpty fullPage type="messages" title="暂无消息" />
          )
        }
        hasMore={list && hasMore(list)}
        isLoadingMore={list?.isLoadingMore}
        loadMoreError={list?.loadMoreError}
        onLoadMore={() => void controller().loadMore()}
        onRefresh={() => {
          // The support row in the header reads from another provider; reloading the conversations
          // alone would leave its preview and count as they were.
          providers.invalidate(supportSummaryProvider);
          return controller().reload();
        }}
        testId="messagesInbox"
      />
    </CorvaneSwipeActionGroup>
  );
}

/**
 * The query must arrive in lower case, because only the fields are lowered here: "ann" finds
 * "Joanna", "Ann" would find nobody. An empty query matches every conversation, and one without a
 * last message can be found by name only.
 */
const matches = ({ counterpart, lastMessage }: ConversationModel, query: string) =>
  counterpart.displayName.toLowerCase().includes(query) ||
  (lastMessage?.preview ?? '').toLowerCase().includes(query);

const conversationId = ({ id }: ConversationModel) => id;
/**
 * Kept outside the component, like the key function, so that the list gets the same function on
 * each render. It returns a component because the row needs hooks of its own.
 */
const conversationRow = (conversation: ConversationModel) => <ConversationRow conversation={conversation} />;

function ConversationRow({ conversation }: { conversation: ConversationModel }) {
  const { id, counterpart, lastMessage, unreadCount } = conversation;
  const providers = useProviders();
  const route = useRoute();
  // Taken from a provider, so that the rows follow when the day changes: a message of 5 March
  // shows its clock time on that day and 3/5 afterwards.
  const today = useValue(todayProvider);
  // The confirmation and the request run inside one action. While it is busy the cell gets no
  // `onAction`, so a second swipe can't open another sheet for the same row.
  const remove = useAction(async () => {
    const isConfirmed = await showCorvaneCupertinoActionSheet(
      route,
      [{ value: true, label: '确认删除', destructive: true }],
      { title: `确定删除与 ${counterpart.displayName} 的聊天记录吗？` },
    );
    // The single choice on the sheet carries `true`; a falsy result leaves the conversation alone.
    if (isConfirmed) await providers.notifier(conversationsProvider).clearConversation(id);
  }, requestToast('删除失败，请稍后重试'));
  return (
    <CorvaneSwipeActionCell
      cellId={id}
      actionLabel="删除"
      semanticLabel={`删除与${counterpart.displayName}的聊天`}
      borderRadius={0}
      onAction={remove.isBusy ? undefined : () => void remove.run()}
    >
      <CorvaneChatListTile
        avatarUrl={counterpart.avatarUrl}
        title={counterpart.displayName}
        subtitle={lastMessage?.preview ?? '开始聊天'}
        timeText={lastMessage && timeText(lastMessage.createdAt, today)}
        unreadCount={unreadCount}
        onTap={() => void openConversation(route, conversation)}
        testId={`conversation_${id}`}
      />
    </CorvaneSwipeActionCell>
  );
}

/** The time of a message of today, the date of an older one. */
const timeText = (date: Date, today: string) =>
  dateText(date) === today ? clockText(date) : `${date.getMonth() + 1}/${date.getDate()}`;
