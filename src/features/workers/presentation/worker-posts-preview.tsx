/*
 * Shows the first few posts of a technician and sends taps on to that technician's account home.
 * WorkerPostsPreview decides first whether the pair may interact: if not, a notice takes the place
 * of the posts and Posts is never mounted. Otherwise Posts watches the timeline of the account and
 * draws the list, a retry or a spinner. The header and the single posts share one callback, made
 * at the top and handed down.
 */
import type { CustomerWorkerModel } from '#api/customer-workers-models.ts';
import type { PostModel } from '#api/social-content-models.ts';
import { socialContentErrorMessage } from '#features/content/domain/social-content-error-message.ts';
import { publicPostMediaUrlProvider, publicPostsTimelineProvider } from '#features/content/providers.ts';
import { openAccountHome } from '#features/content/routes.ts';
import type { Interaction } from '#features/content/views.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { dateText } from '#shared/format/dates.ts';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { CorvaneCachedImage } from '#shared/ui/images/corvane-cached-image.tsx';
import { CorvaneCircularProgress } from '#shared/ui/states/corvane-circular-progress.tsx';
import { CorvaneErrorState } from '#shared/ui/states/corvane-error-state.tsx';
import { CorvaneDisclosureArrow } from '#shared/ui/surfaces/corvane-disclosure-arrow.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { SectionEmpty } from './section-empty.tsx';
import styles from './worker-posts-preview.module.css';

/**
 * Caps both the cards drawn and the count read out in the list's label, so the two agree: 8 items
 * give 5 in both places, 3 items give 3.
 */
const mostPosts = 5;

interface WorkerPostsPreviewProps {
  worker: CustomerWorkerModel;
  interaction: Interaction;
}

/** The newest posts of a technician, on the page on which they can be booked. */
export function WorkerPostsPreview({ worker, interaction }: WorkerPostsPreviewProps) {
  const route = useRoute();
  const { accountId, displayName, avatarUrl, introduction } = worker;
  const open = () => void openAccountHome(route, { id: accountId, displayName, avatarUrl, introduction });
  // Has to stay below useRoute, since hooks must run on each render whichever branch is taken.
  // isBlocked alone hides the posts; isBlockedByMe only picks the wording.
  if (interaction.isBlocked) {
    return (
      <>
        <div className={styles.header}>
          <h2>动态</h2>
          <strong>已隐藏</strong>
        </div>
        <SectionEmpty type="content" text={interaction.isBlockedByMe ? '已拉黑' : '暂不可查看'} />
      </>
    );
  }
  return (
    <>
      <CorvanePressable className={styles.header} onPressed={open} testId="workerDynamicViewAll">
        <h2>动态</h2>
        查看全部
        <CorvaneDisclosureArrow size={20} />
      </CorvanePressable>
      <Posts accountId={accountId} onOpened={open} />
    </>
  );
}

function Posts({ accountId, onOpened }: { accountId: string; onOpened: () => void }) {
  const providers = useProviders();
  // Kept in a variable so that the retry below resets the very timeline being watched here.
  const timeline = publicPostsTimelineProvider(accountId);
  return useValue(timeline).match({
    value: ({ items }) =>
      items.length === 0 ? (
        <SectionEmpty type="activity" text="暂无动态" />
      ) : (
        <ul className={styles.posts} aria-label={`动态预览，共${Math.min(items.length, mostPosts)}条`}>
          {items.slice(0, mostPosts).map((post) => (
            <li key={post.id}>
              <PostPreview post={post} onOpened={onOpened} />
            </li>
          ))}
        </ul>
      ),
    error: (error) => (
      <div className={styles.failure}>
        <CorvaneErrorState
          compact
          title="动态加载失败"
          message={socialContentErrorMessage(error)}
          actionLabel="重新加载"
          onAction={() => providers.reset(timeline)}
        />
      </div>
    ),
    loading: () => (
      <div className={styles.loading}>
        <CorvaneCircularProgress strokeWidth={3} />
      </div>
    ),
  });
}

function PostPreview({ post, onOpened }: { post: PostModel; onOpened: () => void }) {
  // The provider's value is a function that makes an address from a media id and a size.
  const urlOf = useValue(publicPostMediaUrlProvider);
  // A post without media leaves first undefined, so no address is built and the fallback icon gets
  // the other background. Text of nothing but spaces trims to an empty string, which || passes
  // over: with 3 pictures the card then says 分享了3张图片. The date falls back to submittedAt while
  // publishedAt is missing.
  const { id, media, content, publishedAt, submittedAt } = post;
  const [first] = media;
  return (
    <CorvanePressable className={styles.post} onPressed={onOpened} testId={`workerDynamicPreviewCard_${id}`}>
      <CorvaneCachedImage
        url={first && urlOf(first.id, 'thumbnail')}
        height={136}
        fallbackIcon="image"
        backgroundColor={first ? 'surfaceContainerHigh' : 'primaryContainer'}
      />
      <span className={styles.words}>
        <CorvaneText maxLines={1}>{content?.trim() || `分享了${media.length}张图片`}</CorvaneText>
        <CorvaneText variant="secondary">{dateText(publishedAt ?? submittedAt)}</CorvaneText>
      </span>
    </CorvanePressable>
  );
}
