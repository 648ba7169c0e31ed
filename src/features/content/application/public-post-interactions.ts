import { isSince, ServerClock } from '#api/client/server-clock.ts';
import {
  type CommentedPost,
  type PostCommentModel,
  type PostModel,
  withCommentChange,
} from '#api/social-content-models.ts';
import { Notifier, notifier } from '#runtime/providers/index.ts';

/** What people do with posts. Everything else about a published one stays. */
type Engagement = Partial<
  Pick<
    PostModel,
    'isLiked' | 'likeCount' | 'likeAvatarUrls' | 'commentCount' | 'ownPendingCommentCount' | 'viewCount'
  >
>;

/**
 * What has changed about posts since they were loaded. Every screen shows them through it, so a like on a technician's
 * page is in the feed too.
 */
export class PublicPostInteractions extends Notifier<ReadonlyMap<string, Engagement>> {
  /** As each post was loaded last, and when that began. */
  readonly #loaded = new Map<string, { readonly post: CommentedPost; readonly at: Date }>();

  build(): ReadonlyMap<string, Engagement> {
    this.#loaded.clear();
    return new Map();
  }

  effective<Post extends Pick<PostModel, 'id'>>(post: Post): Post {
    return { ...post, ...this.state.get(post.id) };
  }

  change(postId: string, changes: Engagement) {
    this.state = new Map(this.state).set(postId, { ...this.state.get(postId), ...changes });
  }

  /** A comment came (`1`) or went (`-1`). The app may find one only later, when the backend has long counted it. */
  changeComments(written: CommentedPost, comment: PostCommentModel, delta: 1 | -1) {
    const loaded = this.#loaded.get(written.id);
    const post = this.effective(loaded?.post ?? written);
    const isCounted = delta === 1 && loaded !== undefined && !isSince(loaded.at, comment.submittedAt);
    const { commentCount, ownPendingCommentCount } = isCounted
      ? post
      : withCommentChange(post, comment, delta);
    this.change(written.id, { commentCount, ownPendingCommentCount });
  }

  /**
   * Loads posts. They know better about all that had changed when the load began, also for lists that go on showing older
   * copies of them.
   */
  async loading<Page extends { readonly items: readonly PostModel[] }>(
    load: () => Promise<Page>,
  ): Promise<Page> {
    const before = this.state;
    const at = ServerClock.instance.earliest();
    const page = await load();
    for (const post of page.items) this.#loaded.set(post.id, { post, at });
    const outdated = page.items.filter(({ id }) => before.has(id) && before.get(id) === this.state.get(id));
    if (outdated.length > 0) {
      this.state = new Map([
        ...this.state,
        ...outdated.map((post) => [post.id, engagementOf(post)] as const),
      ]);
    }
    return page;
  }
}

const engagementOf = ({
  isLiked,
  likeCount,
  likeAvatarUrls,
  commentCount,
  ownPendingCommentCount,
  viewCount,
}: PostModel): Engagement => ({
  isLiked,
  likeCount,
  likeAvatarUrls,
  commentCount,
  ownPendingCommentCount,
  viewCount,
});

export const publicPostInteractionsProvider = notifier(
  'publicPostInteractions',
  () => new PublicPostInteractions(),
  { keep: 'untilSignOut' },
);
