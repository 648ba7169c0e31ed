import { unlessGone } from '#api/client/errors.ts';
import { isSince } from '#api/client/server-clock.ts';
import type { PostModel } from '#api/social-content-models.ts';
import { asyncProvider, command, family, notifier } from '#runtime/providers/index.ts';
import { PaginatedListNotifier } from '#shared/application/paginated-list-notifier.ts';
import { refreshAfterAbsence } from '#shared/application/refresh-after-absence.ts';
import { accountContentRepositoryProvider } from '../domain/account-content-repository.ts';
import { publicPostCommentsProvider } from './public-post-comments.ts';
import { publicPostInteractionsProvider } from './public-post-interactions.ts';

export const mostPostPictures = 9;
export const tooManyPostPictures = `每条动态最多上传 ${mostPostPictures} 张图片`;

/** What the signed-in technician has posted, whatever became of it in its review. */
export class MyPostListController extends PaginatedListNotifier<PostModel> {
  override async build() {
    const { ref } = this;
    // The platform reviews posts without a word to us.
    refreshAfterAbsence(ref);
    const isReload = this.state.hasValue;
    const list = await super.build();
    if (isReload && ref.alive) ref.notifier(publicPostCommentsProvider).renewAll();
    return list;
  }

  protected fetchPage(page: number) {
    const repository = this.ref.read(accountContentRepositoryProvider);
    return this.ref
      .notifier(publicPostInteractionsProvider)
      .loading(() => repository.listOwnPosts({ page, pageSize: 20 }));
  }

  readonly itemKey = ({ id }: PostModel) => id;

  /** It isn't there any more. */
  forget(postId: string) {
    this.remove(postId);
  }
}

export const myPostListControllerProvider = notifier(
  'myPostListController',
  () => new MyPostListController(),
);

interface PostDraft {
  readonly content: string;
  /** Of the pictures, in their order. */
  readonly paths: readonly string[];
}

/** Posts something. Others see it after its review. */
export const createPost = command('createPost', {
  separate: true,
  send: (ref, { content, paths }: PostDraft) =>
    ref.read(accountContentRepositoryProvider).createPost(content, paths),
  async find(ref, { content, paths }, since) {
    const query = { page: 1, pageSize: 20 };
    const { items } = await ref.read(accountContentRepositoryProvider).listOwnPosts(query);
    return items.find(
      (post) =>
        post.content === content && post.media.length === paths.length && isSince(since, post.submittedAt),
    );
  },
  tellsElsewhere: '动态可能未提交，请返回查看',
  renew: (ref) => ref.renew(myPostListControllerProvider),
});

/** Removes a post, with its pictures and comments: one at a time, so that nobody clears away more than they mean to. */
export const deletePost = command('deletePost', {
  send: (ref, postId: string) =>
    ref.read(accountContentRepositoryProvider).deletePost(postId).catch(unlessGone),
  find: 'again',
  tellsElsewhere: '动态可能未删除，请返回查看',
  renew(ref, postId, done) {
    if (done) ref.notifier(myPostListControllerProvider).forget(postId);
  },
});

/** A picture of one of those posts. */
export const accountPostMediaProvider = family((mediaId: string) =>
  asyncProvider('accountPostMedia', (ref) =>
    ref.watch(accountContentRepositoryProvider).readOwnMedia(mediaId, 'thumbnail'),
  ),
);
