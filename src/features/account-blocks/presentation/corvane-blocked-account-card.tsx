/*
 * Draws one blocked account with avatar, name, time of blocking and a button to remove it. It
 * holds no data of its own: the caller passes the account's details and the `removing` flag, and
 * gets the press back through `onRemove`. Only the compact layout is worked out here.
 */
import { clsx } from 'clsx';
import { dateTimeText } from '#shared/format/dates.ts';
import { CorvaneAvatar } from '#shared/ui/account/corvane-avatar.tsx';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { useCompactLayout } from '#shared/ui/theme/use-compact-layout.ts';
import styles from './corvane-blocked-account-card.module.css';

interface CorvaneBlockedAccountCardProps {
  displayName: string;
  /**
   * May be missing; the avatar is given a person icon as its fallback.
   */
  avatarUrl: string | null | undefined;
  blockedAt: Date;
  /** While the person is being taken off the list. */
  removing?: boolean;
  /**
   * Called on the press itself. Asking for confirmation and sending the request are up to the
   * caller.
   */
  onRemove: () => void;
  testId?: string;
}

/** Someone on the black list, and the way off it. */
export function CorvaneBlockedAccountCard({
  displayName,
  avatarUrl,
  blockedAt,
  removing = false,
  onRemove,
  testId,
}: CorvaneBlockedAccountCardProps) {
  // `content` has to sit on the inner `div`, the element that also takes the `compact` class. The
  // text scale limit of 20 / 14 is about 1.43.
  const [content, isCompact] = useCompactLayout({ minWidth: 268, maxTextScale: 20 / 14 });
  return (
    <CorvaneSurfaceCard className={styles.card} padding="12px 16px" testId={testId}>
      <div ref={content} className={clsx(styles.content, isCompact && styles.compact)}>
        <CorvaneAvatar
          imageUrl={avatarUrl}
          radius={30}
          fallback={<CorvaneIcon icon="person" size={28} />}
          backgroundColor="surfaceContainerHighest"
          foregroundColor="onSurfaceVariant"
        />
        <div className={styles.entry}>
          <div className={styles.texts}>
            <CorvaneText as="h2" maxLines={2} className={styles.name}>
              {displayName}
            </CorvaneText>
            <CorvaneText className={styles.time}>{dateTimeText(blockedAt)}</CorvaneText>
          </div>
          <CorvaneButton
            label="移除"
            semanticLabel={`将${displayName}移出黑名单`}
            type="outlined"
            size="small"
            borderColor="outlineVariant"
            loading={removing}
            onPressed={onRemove}
          />
        </div>
      </div>
    </CorvaneSurfaceCard>
  );
}
