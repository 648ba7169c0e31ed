/*
 * Builds the fixed rows that stand above the conversations, each with an unread count from another
 * feature's provider and a tap that opens that feature's page. The notices row shows in both
 * modes, the support row only for customers. Both reuse the inbox tile, and each is followed by
 * its own separator.
 */
import { unreadNoticesProvider } from '#features/portal/providers.ts';
import { openNotices } from '#features/portal/routes.ts';
import { supportSummaryProvider } from '#features/support-chat/providers.ts';
import { openSupportChat } from '#features/support-chat/routes.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useValue } from '#runtime/providers/index.ts';
import type { AppMode } from '#shared/application/app-mode.ts';
import { CorvaneSupportAvatar } from '#shared/ui/account/corvane-support-avatar.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { CorvaneChatListTile, chatListSeparator } from './corvane-chat-list-tile.tsx';
import styles from './inbox-entries.module.css';

/** Above the conversations: what the platform has to say and, for customers, the way to its support. */
export function InboxEntries({ mode }: { mode: AppMode }) {
  const route = useRoute();
  // Until there is a value the count falls back to 0, which hides the badge.
  const unreadNotices = useValue(unreadNoticesProvider(mode), ({ value }) => value);
  return (
    <div className={styles.entries}>
      <CorvaneChatListTile
        isEntry
        avatar={
          <span className={styles.bell}>
            <CorvaneIcon icon="bell" size={24} />
          </span>
        }
        title="平台消息"
        subtitle="公告、通知与服务提醒"
        unreadCount={unreadNotices ?? 0}
        onTap={() => void openNotices(route, mode)}
        testId="platformMessagesEntry"
      />
      {chatListSeparator}
      {mode === 'customer' && (
        <>
          <SupportEntry />
          {chatListSeparator}
        </>
      )}
    </div>
  );
}

/**
 * A component of its own because hooks can't be called conditionally: this way the support summary
 * is read only where the row is rendered. Without `isEntry` it looks like a conversation, with the
 * badge on the subtitle line and no arrow.
 */
function SupportEntry() {
  const route = useRoute();
  // The row works without a summary. For the preview `||` also replaces an empty text.
  const { value: summary } = useValue(supportSummaryProvider);
  return (
    <CorvaneChatListTile
      avatar={<CorvaneSupportAvatar size={52} />}
      title="联系客服"
      subtitle={summary?.lastMessagePreview || '点击联系客服'}
      unreadCount={summary?.unreadCount ?? 0}
      onTap={() => void openSupportChat(route)}
      testId="supportChatEntry"
    />
  );
}
