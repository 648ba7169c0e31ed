/*
 * Lays out one pressable inbox row with a picture, two lines of text and an unread badge, and
 * exports the divider that goes between such rows. One flag switches between two layouts: a
 * conversation carries its badge at the end of the subtitle line, while an entry carries it beside
 * both lines, followed by an arrow. The row keeps no state; texts, count and tap handler all come
 * in as props.
 */
import { clsx } from 'clsx';
import type { ReactNode } from 'react';
import defaultAvatar from '#assets/images/default-user-avatar.svg';
import { CorvaneAvatar } from '#shared/ui/account/corvane-avatar.tsx';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { CorvaneDisclosureArrow } from '#shared/ui/surfaces/corvane-disclosure-arrow.tsx';
import { CorvaneInsetDivider } from '#shared/ui/surfaces/corvane-divider.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import styles from './corvane-chat-list-tile.module.css';

interface CorvaneChatListTileProps {
  avatarUrl?: string | undefined;
  /** In place of the picture from `avatarUrl`. */
  avatar?: ReactNode;
  title: string;
  subtitle: string;
  timeText?: string | undefined;
  unreadCount: number;
  /** Leads to a page that isn't a conversation. */
  isEntry?: boolean;
  onTap: () => void;
  testId?: string;
}

/**
 * One element serves for all the gaps, since a React element is an immutable description that may
 * be rendered in many places.
 */
export const chatListSeparator = (
  <div className={styles.separator}>
    <CorvaneInsetDivider indent={80} />
  </div>
);

/** A row of the inbox. */
export function CorvaneChatListTile({
  avatarUrl,
  avatar,
  title,
  subtitle,
  timeText,
  unreadCount,
  isEntry = false,
  onTap,
  testId,
}: CorvaneChatListTileProps) {
  // With a count of 0 this is `false`, which React renders as nothing; `unreadCount && …` would
  // print the 0.
  const badge = unreadCount > 0 && <UnreadBadge count={unreadCount} />;
  return (
    <CorvanePressable className={styles.tile} onPressed={onTap} testId={testId}>
      {avatar ?? <CorvaneAvatar imageUrl={avatarUrl ?? defaultAvatar} radius={26} />}
      <span className={styles.texts}>
        <span className={styles.line}>
          <CorvaneText className={clsx(styles.title, unreadCount > 0 && styles.unread)} maxLines={1}>
            {title}
          </CorvaneText>
          {timeText && <span className={styles.time}>{timeText}</span>}
        </span>
        <span className={styles.line}>
          <CorvaneText className={styles.subtitle} maxLines={1}>
            {subtitle}
          </CorvaneText>
          {!isEntry && badge}
        </span>
      </span>
      {isEntry && badge}
      {isEntry && <CorvaneDisclosureArrow />}
    </CorvanePressable>
  );
}

/**
 * A count of 99 shows as it is and 100 shows as 99+, but the label still tells screen readers the
 * exact number.
 */
const UnreadBadge = ({ count }: { count: number }) => (
  <span className={styles.badge} role="img" aria-label={`${count} 条未读消息`}>
    {count < 100 ? count : '99+'}
  </span>
);
