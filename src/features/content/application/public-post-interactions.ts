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
  /** As each post was loaded last, when that began, and when it was there. */
  readonly #loaded = new Map<
    string,
    { readonly post: CommentedPost; readonly from: Date; readonly to: Date }
  >();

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

  /** The comments of a post as people see them now, whatever copy of it they come from. */
  latest<Post extends CommentedPost>(post: Post): Post {
    const { commentCount, ownPendingCommentCount } = this.#loaded.get(post.id)?.post ?? post;
    return this.effective({ ...post, commentCount, ownPendingCommentCount });
  }

  /**
   * A comment came (`1`) or went (`-1`), at this time or later. `seen` is the post as it was when the person sent that. The
   * app may find a comment only later, when the backend has long counted it.
   */
  changeComments(seen: CommentedPost, comment: PostCommentModel, delta: 1 | -1, since = comment.submittedAt) {
    const loaded = this.#loaded.get(seen.id);
    const isCounted = delta === 1 && loaded !== undefined && !isSince(loaded.from, since);
    // A load that was under way meanwhile may have counted it or not.
    const isUnclear = loaded !== undefined && isSince(since, loaded.to);
    const before = isUnclear && !isCounted ? seen : this.latest(seen);
    const { commentCount, ownPendingCommentCount } = isCounted
      ? before
      : withCommentChange(before, comment, delta);
    this.change(seen.id, { commentCount, ownPendingCommentCount });
  }

  /**
   * Loads posts. They know better about all that had changed when the load began, also for lists that go on showing older
   * copies of them.
   */
  async loading<Page extends { readonly items: readonly PostModel[] }>(
    load: () => Promise<Page>,
  ): Promise<Page> {
    const before = this.state;
    const from = ServerClock.instance.earliest();
    const page = await load();
    const to = ServerClock.instance.now();
    for (const post of page.items) this.#loaded.set(post.id, { post, from, to });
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
