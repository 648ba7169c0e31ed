import { clsx } from 'clsx';
import { type CSSProperties, memo, type ReactNode, useState } from 'react';
import defaultAvatar from '#assets/images/default-user-avatar.svg';
import { CorvanePressable } from '../buttons/corvane-pressable.tsx';
import { chatTextWithEmoji } from './chat-text-with-emoji.tsx';
import styles from './corvane-chat-bubble.module.css';

/** `card` and `softCard` hold what was shared, `media` only rounds the corners of a picture or video. */
export type CorvaneChatBubbleSurface = 'text' | 'card' | 'softCard' | 'media';

/** Where a message stands among those that its sender wrote right after each other. */
export type ChatMessageGroupPosition = 'single' | 'top' | 'middle' | 'bottom';

interface CorvaneChatBubbleProps {
  /** The words of a text bubble. */
  text?: string;
  /** Draws the words another way, such as with links. */
  textBuilder?: (text: string) => ReactNode;
  /** What the bubble holds in place of words. */
  children?: ReactNode;
  isMine: boolean;
  avatarUrl?: string | null | undefined;
  /** In place of the picture from `avatarUrl`. */
  avatar?: ReactNode;
  /** Stands above the bubble: who of the staff writes. */
  label?: string | undefined;
  groupPosition?: ChatMessageGroupPosition;
  surface?: CorvaneChatBubbleSurface;
  onTap?: (() => void) | undefined;
  onAvatarTap?: (() => void) | undefined;
  /** A `ChatDeliveryStatus`, beside the bubble. */
  deliveryStatus?: ReactNode;
  className?: string;
  testId?: string;
}

/**
 * One message beside the face of its sender:
 *
 * ```tsx
 * <CorvaneChatBubble isMine text={message.content} avatarUrl={me.avatarUrl} groupPosition="top" />
 * ```
 */
export const CorvaneChatBubble = memo(function CorvaneChatBubble({
  text = '',
  textBuilder = chatTextWithEmoji,
  children,
  isMine,
  avatarUrl,
  avatar,
  label,
  groupPosition = 'single',
  surface = 'text',
  onTap,
  onAvatarTap,
  deliveryStatus,
  className,
  testId,
}: CorvaneChatBubbleProps) {
  const bubble = clsx(styles.bubble, styles[surface], styles[groupPosition], children && styles.holding);
  const content = children ?? <span className={styles.words}>{textBuilder(text)}</span>;
  const face = avatar ?? <Face url={avatarUrl} />;
  return (
    <div className={clsx(styles.row, isMine ? styles.mine : styles.theirs, className)} data-testid={testId}>
      {onAvatarTap ? (
        <CorvanePressable
          className={styles.face}
          semanticLabel="查看技师主页"
          onPressed={onAvatarTap}
          testId="chatMessageAvatar"
        >
          {face}
        </CorvanePressable>
      ) : (
        <div className={styles.face}>{face}</div>
      )}
      <div className={styles.column}>
        {label && <div className={styles.label}>{label}</div>}
        {/* What is inside may have buttons of its own, so the bubble itself can't be one. */}
        {/* biome-ignore lint/a11y/useKeyWithClickEvents lint/a11y/noStaticElementInteractions: cards bring a button that does the same */}
        <div className={bubble} onClick={onTap} style={onTap && tappable}>
          {content}
        </div>
      </div>
      {deliveryStatus && <div className={styles.status}>{deliveryStatus}</div>}
    </div>
  );
});

const tappable: CSSProperties = { cursor: 'pointer' };

/** A bare picture: it is there at once, and a fling brings hundreds of them. */
function Face({ url }: { url: string | null | undefined }) {
  const [hasFailed, setFailed] = useState(false);
  return (
    <img
      className={styles.picture}
      src={hasFailed ? defaultAvatar : url?.trim() || defaultAvatar}
      width={40}
      height={40}
      alt=""
      draggable={false}
      onError={() => setFailed(true)}
    />
  );
}
