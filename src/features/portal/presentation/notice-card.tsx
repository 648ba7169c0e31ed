/*
 * Draws one pressable card for a notice or an announcement: its kind and marks on top, then the
 * title, a short excerpt and the date. It keeps no state; the list that shows it decides what is
 * unread, pinned or being opened, and what a tap does.
 */
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { CorvaneDisclosureArrow } from '#shared/ui/surfaces/corvane-disclosure-arrow.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import styles from './notice-card.module.css';
import { type NoticeKind, noticeDateText, noticeKindNames } from './notice-page.tsx';

interface NoticeCardProps {
  kind: NoticeKind;
  title: string;
  /**
   * Trimmed, with each run of whitespace made one space, so line breaks don't use up the two
   * lines: 'a\n\n b' reads 'a b'. A blank text leaves the line out.
   */
  text: string;
  publishedAt: Date;
  /**
   * Adds the dot and a strong title. Announcements have the strong title in either case.
   */
  isUnread?: boolean;
  isPinned?: boolean;
  /**
   * Takes the tap handler away, so a second tap can't start another opening, and changes the words
   * in the footer.
   */
  isOpening?: boolean;
  onTap: () => void;
}

/** A notice or an announcement in its list. */
export const NoticeCard = ({
  kind,
  title,
  text,
  publishedAt,
  isUnread = false,
  isPinned = false,
  isOpening = false,
  onTap,
}: NoticeCardProps) => (
  <CorvanePressable className={styles.card} onPressed={isOpening ? undefined : onTap}>
    <span className={styles.row}>
      <span className={styles.tile}>
        <CorvaneIcon icon={kind === 'announcement' ? 'document' : 'bell'} size={18} />
      </span>
      <CorvaneText variant="secondary" className={styles.wide}>
        {noticeKindNames[kind]}
      </CorvaneText>
      {isPinned && <CorvaneText variant="label">置顶</CorvaneText>}
      {isUnread && (
        <span className={styles.dot} role="img" aria-label="未读通知" data-testid="communicationUnreadDot" />
      )}
    </span>
    <CorvaneText
      variant="itemTitle"
      maxLines={2}
      className={isUnread || kind === 'announcement' ? styles.strong : undefined}
    >
      {title}
    </CorvaneText>
    {text.trim() && (
      <CorvaneText variant="secondary" maxLines={2}>
        {text.trim().replace(/\s+/g, ' ')}
      </CorvaneText>
    )}
    <span className={styles.footer}>
      <CorvaneText variant="secondary" className={styles.wide}>
        {noticeDateText(publishedAt)}
      </CorvaneText>
      <CorvaneText variant="secondary">{isOpening ? '正在打开…' : '查看详情'}</CorvaneText>
      <CorvaneDisclosureArrow size={14} />
    </span>
  </CorvanePressable>
);
