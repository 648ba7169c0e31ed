import type { ImageSource } from '../images/image-source.ts';
import { ImageView } from '../images/image-view.tsx';
import { CorvaneCircularProgress } from '../states/corvane-circular-progress.tsx';
import styles from './chat-media-preparation.module.css';
import { CorvaneChatBubble } from './corvane-chat-bubble.tsx';

/** What is on its way into a chat: the album is being read, or a video made ready, which may have a picture already. */
export type ChatPreparedMedia =
  { readonly kind: 'album' } | { readonly kind: 'video'; readonly cover?: ImageSource | undefined };

/** Stands in a chat for the message that is about to come. */
export const ChatMediaPreparation = ({
  media,
  avatarUrl,
}: {
  media: ChatPreparedMedia;
  avatarUrl?: string | undefined;
}) =>
  media.kind === 'album' ? (
    <CorvaneChatBubble isMine avatarUrl={avatarUrl} text="正在读取相册…" />
  ) : (
    <CorvaneChatBubble isMine avatarUrl={avatarUrl} surface="media">
      <ChatVideoPreparation cover={media.cover} />
    </CorvaneChatBubble>
  );

/** A video that can't be played yet. It may have to wait until others are sent. */
export const ChatVideoPreparation = ({
  cover,
  isWaiting = false,
}: {
  cover?: ImageSource | undefined;
  isWaiting?: boolean;
}) => (
  <div className={styles.video}>
    {cover && <ImageView className={styles.cover} source={cover} fit="contain" onFailed={() => {}} />}
    {!isWaiting && (
      <span className={styles.spinner}>
        <CorvaneCircularProgress size={20} strokeWidth={2} color="#ffffff" label="正在准备视频" />
      </span>
    )}
  </div>
);
