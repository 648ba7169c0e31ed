/*
 * Runs the feed, the post commands and the notifiers for comments and interactions in one
 * container, with the content repository overridden. Each test decides what the repository
 * answers, and some hold an answer back so that requests overlap in a fixed order. What counts is
 * the state read from the providers afterwards. Mocks and container begin anew before each test,
 * but `ServerClock.instance` outlives them, so tests that compare comment times synchronize it
 * themselves.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ServerClock } from '#api/client/server-clock.ts';
import type { PostCommentModel, PostModel, PostPageModel } from '#api/social-content-models.ts';
import { pendingAnswer } from '#runtime/async/testing/pending-answer.ts';
import { Container, override } from '#runtime/providers/index.ts';
import { accountContentRepositoryProvider } from '../domain/account-content-repository.ts';
import { accountHomepageProvider } from './account-homepage.ts';
import { discoveryFeedControllerProvider as feed } from './discovery-feed-controller.ts';
import { commentOnPost, deletePostComment, setPostLiked } from './post-commands.ts';
import { publicPostCommentsProvider } from './public-post-comments.ts';
import { publicPostInteractionsProvider } from './public-post-interactions.ts';

const pageOf = (...ids: string[]) =>
  ({ items: ids.map((id) => ({ id, likeCount: 1 })), total: 60 }) as unknown as PostPageModel;

/**
 * Has no `listWorkerPosts`, so the feed can load its first page here but no later one.
 */
const repository = {
  readCachedWorkerPosts: vi.fn<() => Promise<PostPageModel | undefined>>(),
  refreshWorkerPosts: vi.fn<() => Promise<PostPageModel>>(),
  listComments: vi.fn<(postId: string) => Promise<PostPageModel>>(),
  getHomepage: vi.fn(),
  setLiked: vi.fn(),
  createComment: vi.fn(),
  deleteComment: vi.fn(),
};
let app: Container;
afterEach(() => void vi.useRealTimers());
beforeEach(() => {
  // Only `Date` stands still. `setTimeout` runs on, and the 150 ms before comments load need it.
  vi.useFakeTimers({ toFake: ['Date'] });
  vi.resetAllMocks();
  app = new Container([override(accountContentRepositoryProvider, repository as never)]);
});

const open = () => {
  app.listen(feed, () => {});
  return app.outcome(feed);
};
const shown = () => app.read(feed).value?.items.map(({ id }) => id);

test('the posts of the last visit show at once; newer ones wait until the person wants them', async () => {
  repository.readCachedWorkerPosts.mockResolvedValue(pageOf('b', 'c'));
  repository.refreshWorkerPosts.mockResolvedValue(pageOf('a', 'b', 'c'));
  await open();
  expect(shown()).toEqual(['b', 'c']);
  expect(repository.refreshWorkerPosts).not.toHaveBeenCalled();

  // `a` stands above the known `b` and `c`, so it counts as one. A cached page leaves the time of
  // the last check unset, so the 60 seconds don't hold this look back.
  expect(await app.notifier(feed).check(60_000)).toBe(true);
  expect(shown()).toEqual(['b', 'c']);
  expect(app.read(feed).value?.newer?.count).toBe(1);
  app.notifier(feed).showNewer();
  expect(shown()).toEqual(['a', 'b', 'c']);
  expect(app.read(feed).value?.newer).toBeUndefined();

  // Counted from the check above: at 59,999 ms the next one returns before it asks the repository,
  // at exactly 60,000 it goes through.
  vi.advanceTimersByTime(59_999);
  expect(await app.notifier(feed).check(60_000)).toBe(false);
  expect(repository.refreshWorkerPosts).toHaveBeenCalledOnce();
  vi.advanceTimersByTime(1);
  await app.notifier(feed).check(60_000);
  expect(repository.refreshWorkerPosts).toHaveBeenCalledTimes(2);
});

test('what has moved up in place of a post that went is no news, and the list stays', async () => {
  repository.readCachedWorkerPosts.mockResolvedValue(pageOf('a', 'b', 'c'));
  // Only `d` is unknown, but it stands at place 2, below the last known post `c` at place 1. It
  // filled the gap that `b` left, so the count is 0.
  repository.refreshWorkerPosts.mockResolvedValue(pageOf('a', 'c', 'd'));
  await open();
  expect(await app.notifier(feed).check(0)).toBe(false);
  expect(shown()).toEqual(['a', 'b', 'c']);
});

test('a comment that is found only after a reload is counted once, and one that is written now as well', async () => {
  const written = { id: 'a', commentCount: 3, ownPendingCommentCount: 0 };
  const commentAt = (submittedAt: Date) => ({ status: 'PUBLISHED', submittedAt }) as PostCommentModel;
  const found = commentAt(new Date());
  vi.advanceTimersByTime(60_000);
  // On a slow network.
  ServerClock.instance.synchronize(new Date(), 8_000);
  // The comment is a minute older than this load, so the 7 includes it, though `written` still
  // says 3. Adding it again would give 8.
  const loaded = { ...written, commentCount: 7 };
  repository.refreshWorkerPosts.mockResolvedValue({ items: [loaded], total: 1 } as unknown as PostPageModel);
  await open();
  const interactions = app.notifier(publicPostInteractionsProvider);
  interactions.changeComments(written, found, 1);
  expect(interactions.effective(loaded).commentCount).toBe(7);
  vi.advanceTimersByTime(1_000);
  interactions.changeComments(loaded, commentAt(new Date()), 1);
  expect(interactions.effective(loaded).commentCount).toBe(8);
});

test('a comment that is written or deleted while posts load is counted once', async () => {
  ServerClock.instance.synchronize(new Date(), 0);
  const seen = { id: 'a', commentCount: 2, ownPendingCommentCount: 0 } as PostModel;
  // As `Date` stands still, this time and the end of each load are the same instant.
  // `changeComments` can't tell then whether the load counted the comment, and reckons from the
  // post as it was when sent.
  const comment = { id: 'c', status: 'PUBLISHED', submittedAt: new Date() } as PostCommentModel;
  const interactions = app.notifier(publicPostInteractionsProvider);
  const load = (commentCount: number) =>
    interactions.loading(async () => ({ items: [{ ...seen, commentCount }], total: 1 }));
  const count = () => interactions.latest(seen).commentCount;
  await load(2);

  // Each round starts from the count the last one left: 2, 3, 4, 3. The load in between brings 3
  // each time, but the result is the starting count plus or minus one: first 2 + 1 = 3, then 3 + 1
  // = 4.
  for (const [change, knownMeanwhile, after] of [
    ['createComment', 3, 3],
    ['createComment', 3, 4],
    ['deleteComment', 3, 3],
    ['deleteComment', 3, 2],
  ] as const) {
    const answer = pendingAnswer<PostCommentModel>();
    repository[change].mockReturnValue(answer.promise);
    const post = interactions.latest(seen);
    const changing =
      change === 'createComment'
        ? commentOnPost(app, { post, content: 'x' })
        : deletePostComment(app, { post, comment });
    await vi.waitFor(() => expect(repository[change]).toHaveBeenCalled());
    await load(knownMeanwhile);
    answer.resolve(comment);
    await changing;
    expect(count()).toBe(after);
    // Otherwise the next round with the same command would take this round's call for its own and
    // not wait.
    repository[change].mockReset();
  }
});

test('a reload overtakes the look for new posts', async () => {
  repository.refreshWorkerPosts.mockResolvedValue(pageOf('b'));
  await open();
  const old = pendingAnswer<PostPageModel>();
  // `check` asks the repository before its first pause, so it takes this one answer and the reload
  // gets the next.
  repository.refreshWorkerPosts.mockReturnValueOnce(old.promise);
  const checking = app.notifier(feed).check(0);
  repository.refreshWorkerPosts.mockResolvedValue(pageOf('a', 'b'));
  await app.refresh(feed);
  // `x` above the known `b` would count as one newer post, but the reload has ended the build that
  // this check belongs to.
  old.resolve(pageOf('x', 'b'));
  expect(await checking).toBe(false);
  expect(shown()).toEqual(['a', 'b']);
  expect(app.read(feed).value?.newer).toBeUndefined();
});

test('a load knows of likes from before it began, and of no others', async () => {
  const interactions = app.notifier(publicPostInteractionsProvider);
  const liked = (id: string) => interactions.effective({ id, likeCount: 1 } as PostModel).likeCount;
  interactions.change('a', { likeCount: 5 });
  interactions.change('b', { likeCount: 5 });
  await interactions.loading(async () => {
    // `b` changes after the load noted the state, so it keeps its 6. `a` is as it was then and
    // takes the page's 1.
    interactions.change('b', { likeCount: 6 });
    return pageOf('a', 'b');
  });
  expect([liked('a'), liked('b')]).toEqual([1, 6]);
});

test('a like counts among those of its author, too', async () => {
  const homepage = accountHomepageProvider('author');
  repository.getHomepage.mockResolvedValueOnce({ likeCount: 7 }).mockResolvedValue({ likeCount: 8 });
  repository.setLiked.mockResolvedValue({ liked: true, likeCount: 2, likeAvatarUrls: [] });
  app.listen(homepage, () => {});
  await app.outcome(homepage);
  await setPostLiked(app, { postId: 'a', isLiked: true });
  expect((await app.outcome(homepage)).likeCount).toBe(8);
});

test('comments that were loaded before one’s own show no longer, though they come late', async () => {
  const late = pendingAnswer<PostPageModel>();
  repository.listComments.mockReturnValueOnce(late.promise).mockResolvedValue(pageOf('own', 'old'));
  const comments = app.notifier(publicPostCommentsProvider);
  const shownIds = () =>
    app
      .read(publicPostCommentsProvider)
      .get('a')
      ?.value?.items.map(({ id }) => id);
  const leave = comments.want('a');
  await vi.waitFor(() => expect(repository.listComments).toHaveBeenCalledOnce());
  // With no card near, `renew` forgets the post and its open load, so the late page is dropped.
  // Had it been kept, the second `want` would find a preview and load nothing.
  leave();
  comments.renew('a');
  late.resolve(pageOf('old'));
  await late.promise;
  comments.want('a');
  await vi.waitFor(() => expect(shownIds()).toEqual(['own', 'old']));
});

test('comments load for the cards that stay near, three at a time, and once', async () => {
  vi.useFakeTimers();
  const answers = new Map<string, (page: PostPageModel) => void>();
  repository.listComments.mockImplementation(
    (postId) => new Promise((resolve) => answers.set(postId, resolve)),
  );
  const comments = app.notifier(publicPostCommentsProvider);
  comments.want('passing')();
  const leave = ['1', '2', '3', '4', '5'].map((postId) => comments.want(postId));
  await vi.advanceTimersByTimeAsync(200);
  expect([...answers.keys()]).toEqual(['1', '2', '3']);
  // The latest card comes first in turn, so with `5` still near the free place would go to it, not
  // to `4`.
  leave[4]?.();
  answers.get('1')?.(pageOf('comment'));
  await vi.advanceTimersByTimeAsync(0);
  expect([...answers.keys()]).toEqual(['1', '2', '3', '4']);
  leave[0]?.();
  // The preview of `1` stayed when its card went, so coming back makes no fifth call.
  comments.want('1');
  for (const answer of answers.values()) answer(pageOf('comment'));
  await vi.advanceTimersByTimeAsync(200);
  expect(app.read(publicPostCommentsProvider).get('4')?.hasValue).toBe(true);
  expect(repository.listComments).toHaveBeenCalledTimes(4);
});
