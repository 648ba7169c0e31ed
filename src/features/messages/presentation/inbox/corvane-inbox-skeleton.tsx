/*
 * Holds the place of the inbox with six identical placeholder rows inside one status region, whose
 * label tells screen readers that messages are loading. It takes no props and reads no data.
 */
import { CorvaneSkeleton } from '#shared/ui/states/corvane-skeleton.tsx';
import styles from './corvane-inbox-skeleton.module.css';

/** The first load of somebody's conversations. */
export function CorvaneInboxSkeleton() {
  return (
    <div className={styles.list} role="status" aria-label="消息加载中" data-testid="messagesInitialSkeleton">
      {Array.from({ length: 6 }, (_, row) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the rows never change
        <Conversation key={row} />
      ))}
    </div>
  );
}

/**
 * The 52 by 52 block has the size of a real row's picture, whose radius is 26.
 */
function Conversation() {
  return (
    <div className={styles.conversation}>
      <CorvaneSkeleton width={52} height={52} />
      <div className={styles.conversationTexts}>
        <div className={styles.ends}>
          <CorvaneSkeleton width={96} height={16} />
          <CorvaneSkeleton width={32} height={12} />
        </div>
        <CorvaneSkeleton width="75%" height={14} />
      </div>
    </div>
  );
}
