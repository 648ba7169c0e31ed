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
  build(): ReadonlyMap<string, Engagement> {
    return new Map();
  }

  effective<Post extends Pick<PostModel, 'id'>>(post: Post): Post {
    return { ...post, ...this.state.get(post.id) };
  }

  change(postId: string, changes: Engagement) {
    this.state = new Map(this.state).set(postId, { ...this.state.get(postId), ...changes });
  }

  /** A comment came (`1`) or went (`-1`). */
  changeComments(post: CommentedPost, comment: PostCommentModel, delta: 1 | -1) {
    const { commentCount, ownPendingCommentCount } = withCommentChange(this.effective(post), comment, delta);
    this.change(post.id, { commentCount, ownPendingCommentCount });
  }

  /**
   * Loads posts. They know better about all that had changed when the load began, also for lists that go on showing older
   * copies of them.
   */
  async loading<Page extends { readonly items: readonly PostModel[] }>(
    load: () => Promise<Page>,
  ): Promise<Page> {
    const before = this.state;
    const page = await load();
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
