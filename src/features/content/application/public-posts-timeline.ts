/*
 * Pages through the published posts of one account, with a separate notifier for each account id.
 * Each page loads through the interactions notifier, which notes its counts, so older copies of
 * the same posts in other lists are brought up to date too.
 */
import type { PostModel } from '#api/social-content-models.ts';
import { family, notifier } from '#runtime/providers/index.ts';
import { PaginatedListNotifier } from '#shared/application/paginated-list-notifier.ts';
import {
  accountContentRepositoryProvider,
  isAccountInteractionBlocked,
} from '../domain/account-content-repository.ts';
import { publicPostInteractionsProvider } from './public-post-interactions.ts';

/** What an account shows to everybody, the newest first. */
export class PublicPostsTimeline extends PaginatedListNotifier<PostModel> {
  readonly #accountId: string;

  constructor(accountId: string) {
    super();
    this.#accountId = accountId;
  }

  protected fetchPage(page: number) {
    const repository = this.ref.read(accountContentRepositoryProvider);
    return this.ref
      .notifier(publicPostInteractionsProvider)
      .loading(() => repository.listPublishedPosts(this.#accountId, page));
  }

  readonly itemKey = ({ id }: PostModel) => id;
}

export const publicPostsTimelineProvider = family((accountId: string) =>
  notifier('publicPostsTimeline', () => new PublicPostsTimeline(accountId), {
    // A block is an answer, not a failure that passes, so asking again is left out for it.
    retry: (error) => !isAccountInteractionBlocked(error),
  }),
);
