import { useNavigator } from '#runtime/navigation/index.ts';
import { useValue } from '#runtime/providers/index.ts';
import type { AppMode } from '#shared/application/app-mode.ts';
import { supportUnreadCountProvider, useLaterPage } from '#shared/application/feature-slots.ts';
import { CorvaneSupportAvatar } from '#shared/ui/account/corvane-support-avatar.tsx';
import { CorvaneChatListTile } from './corvane-chat-list-tile.tsx';
import styles from './inbox-entries.module.css';

/** Above the conversations: for customers, the way to the platform's support. */
export function InboxEntries({ mode }: { mode: AppMode }) {
  const navigator = useNavigator();
  const openSupportChat = useLaterPage('supportChat');
  const supportUnreadCount = useValue(supportUnreadCountProvider);
  if (mode !== 'customer' || !openSupportChat) return null;
  return (
    <div className={styles.entries}>
      <CorvaneChatListTile
        avatar={<CorvaneSupportAvatar size={52} />}
        title="联系客服"
        subtitle="点击联系客服"
        unreadCount={supportUnreadCount}
        onTap={() => void openSupportChat(navigator)}
        testId="supportChatEntry"
      />
    </div>
  );
}
