/*
 * Shows authors one of their own posts with its review state, remarks, pictures and a way to
 * delete it. The status decides the tag, whether the counts are real, and whether deleting is
 * offered. Pictures are read through the account's own media access instead of public addresses:
 * those in the grid through one provider per picture, the originals through functions given to the
 * viewer. Deletion state is shared between the cards.
 */
import type { PostMediaModel, PostModel } from '#api/social-content-models.ts';
import { lookupTable } from '#runtime/lookup-table.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { CorvaneImageViewer } from '#shared/ui/gallery/corvane-image-viewer.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { CorvaneImage } from '#shared/ui/images/corvane-image.tsx';
import { CorvaneCircularProgress } from '#shared/ui/states/corvane-circular-progress.tsx';
import { cssColor, thinned } from '#shared/ui/theme/color.ts';
import type { ColorName } from '#shared/ui/theme/theme.ts';
import { accountPostMediaProvider, deletePost } from '../application/own-posts.ts';
import { accountContentRepositoryProvider } from '../domain/account-content-repository.ts';
import { CorvanePostMediaGrid } from './corvane-post-media-grid.tsx';
import { CorvanePostQuickAction } from './corvane-post-quick-actions.tsx';
import { CorvanePostText } from './corvane-post-text.tsx';
import { useCorvanePostTime } from './corvane-post-time.ts';
import styles from './own-post-card.module.css';
import { PostEngagement } from './post-engagement.tsx';
import type { OwnPostActions } from './use-own-post-actions.ts';
import { usePost } from './use-post.ts';

/**
 * Keyed by the status as the server model spells it; colours are theme names, which StatusTag
 * turns into CSS.
 */
const states = lookupTable<readonly [label: string, color: ColorName]>({
  PENDING: ['审核中', 'warning'],
  PUBLISHED: ['已发布', 'onSurface'],
  REJECTED: ['未通过', 'error'],
  HIDDEN: ['已隐藏', 'outline'],
  WITHDRAWN: ['已撤回', 'outline'],
});

interface OwnPostCardProps {
  post: PostModel;
  actions: OwnPostActions;
}

/** A post as its author sees it. */
export function OwnPostCard({ post: loaded, actions }: OwnPostCardProps) {
  const post = usePost(loaded);
  const { id, status, media, reviewReason, submittedAt } = post;
  // Missing text and text of only spaces both leave the text block out.
  const text = post.content?.trim();
  // Unless it is published, the post goes to PostEngagement as a copy with its counts at zero,
  // while item stays the loaded one. The label counts from the submission, also for published
  // posts, unlike the card in the feed. A withdrawn post has no delete button.
  return (
    <article className={styles.card} data-testid={`accountPostSurface_${id}`}>
      <StatusTag status={status} />
      {text && <CorvanePostText text={text} testId={`accountPostContent_${id}`} />}
      <OwnMedia post={post} media={media} />
      {reviewReason && <p className={styles.reason}>{`审核说明：${reviewReason}`}</p>}
      <div>
        <PostEngagement
          post={status === 'PUBLISHED' ? post : withoutEngagement(post)}
          item={loaded}
          actions={actions}
          label={useCorvanePostTime(submittedAt)}
          quickActions={status === 'WITHDRAWN' ? null : <DeleteAction post={post} actions={actions} />}
          testPrefix="accountPost"
        />
      </div>
    </article>
  );
}

/** Nobody else has seen it yet, or can see it any more. */
const withoutEngagement = (post: PostModel) => ({
  ...post,
  likeCount: 0,
  commentCount: 0,
  ownPendingCommentCount: 0,
});

function StatusTag({ status }: { status: string }) {
  // A status missing from the table is shown as it came, in the outline colour: 'ARCHIVED' would
  // read ARCHIVED. The tag's background is a thin shade of the same colour.
  const [label, color] = states[status] ?? ([status, 'outline'] as const);
  return (
    <span className={styles.tag} style={{ color: cssColor(color), background: thinned(color, 0.12) }}>
      {label}
    </span>
  );
}

function DeleteAction({ post, actions }: OwnPostCardProps) {
  // One lane for all deletions: while any is running, the button on every card loses its handler,
  // but only the card whose id is the running input shows as busy.
  const deletion = useValue(deletePost.lane());
  return (
    <CorvanePostQuickAction
      icon="delete"
      label="删除"
      semanticLabel="删除动态"
      isBusy={deletion?.input === post.id}
      onPressed={deletion ? undefined : () => void actions.deletePost(post)}
    />
  );
}

/** Before the review only their owner may load the pictures, so they have no address. */
function OwnMedia({ post, media }: { post: PostModel; media: readonly PostMediaModel[] }) {
  const providers = useProviders();
  const route = useRoute();
  const repository = providers.read(accountContentRepositoryProvider);
  // Hands the viewer a function for each picture, so building the gallery doesn't itself read any
  // originals. They keep the order of media, which is why the grid's index fits.
  const open = (index: number) =>
    void CorvaneImageViewer.showMemoryGallery(
      route,
      media.map(
        ({ id }) =>
          () =>
            repository.readOwnMedia(id, 'original'),
      ),
      index,
    );
  // Each picture is a component of its own, because its hook couldn't be called from a callback
  // that runs a varying number of times.
  return (
    <CorvanePostMediaGrid
      media={media}
      mediaKey={mediaId}
      picture={(item) => <OwnPicture mediaId={item.id} />}
      onOpened={open}
      testId={`accountPostMediaGrid_${post.id}`}
    />
  );
}

const mediaId = ({ id }: PostMediaModel) => id;

/**
 * A picture that fails to load leaves an icon in its tile, so the others in the grid are
 * unaffected.
 */
const OwnPicture = ({ mediaId }: { mediaId: string }) => (
  <div className={styles.picture}>
    {useValue(accountPostMediaProvider(mediaId)).match({
      value: (picture) => <CorvaneImage image={picture} />,
      error: () => <CorvaneIcon icon="image" />,
      loading: () => <CorvaneCircularProgress size={20} strokeWidth={2} />,
    })}
  </div>
);
