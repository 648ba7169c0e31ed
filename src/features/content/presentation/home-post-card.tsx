import type { PostModel } from '#api/social-content-models.ts';
import { useProviders } from '#runtime/providers/index.ts';
import { twoDigits } from '#shared/format/dates.ts';
import { recordPostView } from '../application/post-commands.ts';
import styles from './home-post-card.module.css';
import { PostBody } from './post-body.tsx';
import { PostEngagement } from './post-engagement.tsx';
import { usePost } from './use-post.ts';
import type { PostActions } from './use-post-actions.ts';

interface HomePostCardProps {
  post: PostModel;
  actions: PostActions;
  /** The posts that this reader has looked at, so that each look counts once. */
  seen: Set<string>;
}

/** A post among the others of the same technician: its day takes the place of their face. */
export function HomePostCard({ post: loaded, actions, seen }: HomePostCardProps) {
  const providers = useProviders();
  const post = usePost(loaded);
  const { id, publishedAt, submittedAt, viewCount } = post;
  const day = publishedAt ?? submittedAt;
  const noteLook = () => {
    if (seen.has(id)) return;
    seen.add(id);
    // A look that couldn't be counted counts the next time.
    recordPostView(providers, id).catch(() => seen.delete(id));
  };
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: it only counts, and so do the text and the pictures inside
    <article
      className={styles.card}
      onClick={({ target }) => (target as Element).closest('button') || noteLook()}
      data-testid={`customerPostCard_${id}`}
    >
      <time className={styles.date} dateTime={day.toISOString()}>
        <strong>{twoDigits(day.getDate())}</strong>
        {twoDigits(day.getMonth() + 1)}月
      </time>
      <div className={styles.content}>
        <PostBody post={post} onOpened={noteLook} testPrefix="customerPost" />
        <PostEngagement
          post={{ ...post, likeAvatarUrls: [] }}
          item={loaded}
          actions={actions}
          label={`浏览 ${viewCount}`}
          testPrefix="customerPost"
        />
      </div>
    </article>
  );
}
