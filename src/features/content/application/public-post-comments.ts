import type { PostCommentPageModel } from '#api/social-content-models.ts';
import { AsyncValue, family, Notifier, notifier } from '#runtime/providers/index.ts';
import { paginatedList } from '#shared/application/paginated-list-notifier.ts';
import { accountContentRepositoryProvider } from '../domain/account-content-repository.ts';

/** All that people say below one post. */
export const allPostCommentsProvider = family((postId: string) =>
  paginatedList('allPostComments', (ref, page) =>
    ref.read(accountContentRepositoryProvider).listComments(postId, { page, pageSize: 20 }),
  ),
);

type Preview = AsyncValue<PostCommentPageModel>;

const mostAtOnce = 3;
/** Whoever scrolls past a post doesn't read what people say below it. */
const passingMs = 150;
const previewedComments = 3;

/**
 * The newest comments below each post, for the cards that show some of them. They load while their card is near, a few
 * at a time, and stay when it has gone.
 */
class PublicPostComments extends Notifier<ReadonlyMap<string, Preview>> {
  /** How many cards of each post are near, the latest to come first in turn. */
  readonly #near = new Map<string, number>();
  /** The newest load of each post. */
  readonly #loads = new Map<string, object>();
  #loading = 0;

  build(): ReadonlyMap<string, Preview> {
    this.#loading = 0;
    return new Map();
  }

  /** A card is near that shows them. Returns what to call when it goes. */
  want(postId: string): () => void {
    let leave = () => {};
    const passing = setTimeout(() => {
      leave = this.#stay(postId);
    }, passingMs);
    return () => {
      clearTimeout(passing);
      leave();
    };
  }

  /** They have changed, or the person wants another try. */
  renew(postId: string) {
    if (this.#near.has(postId)) void this.#load(postId);
    else this.#forget([postId]);
  }

  /** A list was loaded again: what its cards had is old. */
  renewAll() {
    const near = [...this.#near.keys()];
    this.#forget([...this.state.keys()].filter((postId) => !near.includes(postId)));
    for (const postId of near) void this.#load(postId);
  }

  #stay(postId: string) {
    this.#near.set(postId, (this.#near.get(postId) ?? 0) + 1);
    this.#loadNext();
    return () => {
      const others = (this.#near.get(postId) ?? 1) - 1;
      if (others > 0) this.#near.set(postId, others);
      else this.#near.delete(postId);
    };
  }

  #loadNext() {
    while (this.#loading < mostAtOnce) {
      const next = [...this.#near.keys()].reverse().find((postId) => !this.state.has(postId));
      if (next === undefined) return;
      void this.#load(next);
    }
  }

  async #load(postId: string) {
    const { ref } = this;
    const before = this.state.get(postId) ?? AsyncValue.loading<PostCommentPageModel>();
    const load = {};
    this.#loads.set(postId, load);
    this.#show(postId, before.toLoading());
    this.#loading += 1;
    const query = { page: 1, pageSize: previewedComments };
    const loaded = await ref
      .read(accountContentRepositoryProvider)
      .listComments(postId, query)
      .then(AsyncValue.of, (error) => before.toFailed(error));
    if (!ref.alive) return;
    this.#loading -= 1;
    if (this.#loads.get(postId) === load) this.#show(postId, loaded);
    this.#loadNext();
  }

  #show(postId: string, preview: Preview) {
    this.state = new Map(this.state).set(postId, preview);
  }

  #forget(postIds: readonly string[]) {
    const previews = new Map(this.state);
    for (const postId of postIds) {
      previews.delete(postId);
      // What is still on its way is as old.
      this.#loads.delete(postId);
    }
    this.state = previews;
  }
}

export const publicPostCommentsProvider = notifier('publicPostComments', () => new PublicPostComments(), {
  keep: 'untilSignOut',
});
