/*
 * Draws one post in the feed, with its author's face and name leading to their homepage. The post
 * from the list goes through usePost, and the result is what the card shows; PostEngagement also
 * receives the list's own object as its item.
 */
import type { PostModel } from '#api/social-content-models.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { CorvaneWorkerAvatar } from '#shared/ui/account/corvane-worker-avatar.tsx';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { CorvaneRowImage } from '#shared/ui/images/corvane-row-image.tsx';
import { openAccountHome } from '../routes.ts';
import { useCorvanePostTime } from './corvane-post-time.ts';
import styles from './feed-post-card.module.css';
import { PostBody } from './post-body.tsx';
import { PostEngagement } from './post-engagement.tsx';
import { usePost } from './use-post.ts';
import type { PostActions } from './use-post-actions.ts';

/** A post among those of all technicians. */
export function FeedPostCard({ post: loaded, actions }: { post: PostModel; actions: PostActions }) {
  const route = useRoute();
  const post = usePost(loaded);
  const { id, author, publishedAt, submittedAt } = post;
  // Uses || because a name of only spaces trims to an empty string, which ?? would let through.
  const name = author?.displayName.trim() || '澜栖汇技师';
  // Shared by face and name, and undefined without an author. The name is left out of the tab
  // order, as the face already leads to the same page.
  const openAuthor = author && (() => void openAccountHome(route, author));
  // The time label comes from a hook called inside the markup. That works because it runs on every
  // render; an early return above it would break the order of hooks.
  return (
    <article className={styles.card} data-testid={`customerFeedPost_${id}`}>
      <CorvanePressable
        className={styles.avatar}
        semanticLabel={`查看${name}的个人主页`}
        onPressed={openAuthor}
        testId={`customerFeedAvatar_${id}`}
      >
        <CorvaneRowImage
          url={author?.avatarUrl}
          className={styles.face}
          fallback={<CorvaneWorkerAvatar radius={20} />}
        />
      </CorvanePressable>
      <div className={styles.content}>
        <CorvanePressable className={styles.name} onPressed={openAuthor} tabIndex={-1}>
          {name}
        </CorvanePressable>
        <PostBody post={post} testPrefix="customerFeed" />
        <PostEngagement
          post={post}
          item={loaded}
          actions={actions}
          label={useCorvanePostTime(publishedAt ?? submittedAt)}
          testPrefix="customerFeed"
        />
      </div>
    </article>
  );
}
