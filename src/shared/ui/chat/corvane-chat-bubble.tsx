import { clsx } from 'clsx';
import type { MouseEvent, ReactNode } from 'react';
import { CorvaneRowFace } from '../images/corvane-row-face.tsx';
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
  onAvatarTap?: (() => void) | undefined;
  /** A `ChatDeliveryStatus`, beside the bubble. */
  deliveryStatus?: ReactNode;
  /** A long press on a phone. */
  onContextMenu?: ((event: MouseEvent) => void) | undefined;
  className?: string | undefined;
}

/**
 * One message beside the face of its sender:
 *
 * ```tsx
 * <CorvaneChatBubble isMine text={message.content} avatarUrl={me.avatarUrl} groupPosition="top" />
 * ```
 */
export function CorvaneChatBubble({
  text = '',
  textBuilder = chatTextWithEmoji,
  children,
  isMine,
  avatarUrl,
  avatar,
  label,
  groupPosition = 'single',
  surface = 'text',
  onAvatarTap,
  deliveryStatus,
  onContextMenu,
  className,
}: CorvaneChatBubbleProps) {
  // A fling through a chat makes hundreds of these: each element less is felt.
  const bubble = (
    <div
      className={clsx(
        styles.bubble,
        styles[surface],
        styles[groupPosition],
        children ? styles.holding : styles.words,
      )}
    >
      {children ?? textBuilder(text)}
    </div>
  );
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: a long press, which phones report as the wish for a menu
    <div
      className={clsx(styles.row, isMine ? styles.mine : styles.theirs, className)}
      onContextMenu={onContextMenu}
    >
      {avatar ? <div className={styles.avatar}>{avatar}</div> : <Face url={avatarUrl} onTap={onAvatarTap} />}
      {label ? (
        <div className={styles.labelled}>
          <div className={styles.label}>{label}</div>
          {bubble}
        </div>
      ) : (
        bubble
      )}
      {deliveryStatus && <div className={styles.status}>{deliveryStatus}</div>}
    </div>
  );
}

interface FaceProps {
  url: string | null | undefined;
  onTap: (() => void) | undefined;
}

function Face({ url, onTap }: FaceProps) {
  const face = <CorvaneRowFace url={url} className={styles.face} />;
  if (!onTap) return face;
  return (
    <button
      type="button"
      className={styles.door}
      aria-label="查看技师主页"
      onClick={onTap}
      data-testid="chatMessageAvatar"
    >
      {face}
    </button>
  );
}
