/*
 * Runs the repository on a memory database and a fake API, to check when stored pages stand in for
 * the backend, when they go, and how likes and comments reach them. Before each test a new store
 * is filled by loading two pages through the repository, so `a`, `b` and `c` are on the device at
 * the start. Tests then steer the fake through the shared `backend` object and look at the answers
 * or at the store.
 */
import { beforeEach, expect, test } from 'vitest';
import { ApiConnectionException, ApiException } from '#api/client/errors.ts';
import type { PostModel } from '#api/social-content-models.ts';
import { openMemoryDatabase } from '#platform/database/index.ts';
import { discoveryFeedDefinition } from './discovery-feed-database.ts';
import { DiscoveryFeedLocalStore } from './discovery-feed-local-store.ts';
import { remoteAccountContentRepository } from './remote-account-content-repository.ts';

const post = (id: string): PostModel => ({
  id,
  content: id,
  status: 'PUBLISHED',
  likeCount: 1,
  commentCount: 0,
  ownPendingCommentCount: 0,
  viewCount: 0,
  isLiked: false,
  submittedAt: new Date('2027-01-01T10:00:00.000Z'),
  media: [],
  author: { id: 'author', displayName: '沈知夏', isWorker: true },
  likeAvatarUrls: [],
});
const pageOf = (...ids: string[]) => ({ items: ids.map(post), total: 60 });
const first = { page: 1, pageSize: 20 };
const second = { page: 2, pageSize: 20 };

/**
 * Changed by the tests and read at the time of each call; `beforeEach` sets both fields anew.
 */
const backend = {
  pages: {} as Record<number, ReturnType<typeof pageOf>>,
  failure: undefined as unknown,
};
/**
 * Rejects with the very object in `failure`, which lets the tests compare by identity.
 */
const respond = async <T>(answer: T) => {
  if (backend.failure) throw backend.failure;
  return answer;
};
const api = {
  listWorkerPosts: ({ page }: typeof first) => respond(backend.pages[page]),
  // Differs from the 1 like of `post`, so an 8 in the store must come from this answer.
  setLiked: (_: string, liked: boolean) => respond({ liked, likeCount: 8, likeAvatarUrls: ['fan'] }),
  createComment: (_: string, content: string) => respond({ id: 'c', content, status: 'PENDING' }),
  deleteComment: () => respond(undefined),
  deletePost: () => respond(undefined),
};

let store: DiscoveryFeedLocalStore;
let repository: ReturnType<typeof remoteAccountContentRepository>;
beforeEach(async () => {
  const database = openMemoryDatabase(discoveryFeedDefinition);
  // Hands out the same database each time, so later reads see earlier writes.
  store = new DiscoveryFeedLocalStore(async () => database, 'me');
  repository = remoteAccountContentRepository(api as never, { feed: () => store, media: () => undefined });
  Object.assign(backend, { pages: { 1: pageOf('a', 'b'), 2: pageOf('c') }, failure: undefined });
  // Page 1 has to be loaded first: with none stored yet, writing it deletes the account's other
  // pages of that size, and page 2 would be lost.
  await repository.listWorkerPosts(first);
  await repository.listWorkerPosts(second);
});

const outage = new ApiConnectionException();
const refusal = (status: number) => new ApiException(status, { code: 'X', message: '' } as never);

test('the pages of the last visit stand in while the backend can’t be reached, and for no refusal', async () => {
  // No connection, 503 and 429 all count as out of reach.
  for (const failure of [outage, refusal(503), refusal(429)]) {
    backend.failure = failure;
    expect(await repository.listWorkerPosts(second)).toEqual(pageOf('c'));
    // A refresh passes the failure on even though page 2 is stored.
    await expect(repository.refreshWorkerPosts(second)).rejects.toBe(failure);
    // Page 3 was never stored, so the first error comes through unchanged.
    await expect(repository.listWorkerPosts({ page: 3, pageSize: 20 })).rejects.toBe(failure);
  }
  // Page 2 is still stored, but a 409 is an answer from the backend and must be seen.
  backend.failure = refusal(409);
  await expect(repository.listWorkerPosts(second)).rejects.toBe(backend.failure);
});

test('another first page takes the pages behind it along', async () => {
  // The same ids in the same order leave page 2 alone.
  await repository.listWorkerPosts(first);
  expect(await store.readPage(2, 20)).toBeDefined();
  backend.pages[1] = pageOf('new', 'a');
  await repository.listWorkerPosts(first);
  expect(await store.readPage(1, 20)).toEqual(pageOf('new', 'a'));
  expect(await store.readPage(2, 20)).toBeUndefined();
});

test('likes and comments are on the stored pages, and what is removed clears them', async () => {
  await repository.setLiked('a', true);
  await repository.createComment('a', '好看');
  const [liked] = (await store.readPage(1, 20))?.items ?? [];
  // The new comment is pending, so it raises the own pending count and leaves `commentCount` at 0.
  expect(liked).toEqual({
    ...post('a'),
    isLiked: true,
    likeCount: 8,
    likeAvatarUrls: ['fan'],
    ownPendingCommentCount: 1,
  });
  await repository.deleteComment('a', 'c');
  expect(await store.readPage(1, 20)).toBeUndefined();
  // Fills the store again, or the check after `deletePost` would pass without it clearing
  // anything.
  await repository.listWorkerPosts(first);
  await repository.deletePost('a');
  expect(await store.readPage(1, 20)).toBeUndefined();
});

test('what comes after the sign-out is not kept', async () => {
  // In the other order the closed store would ignore `clear`, and page 1 from the setup would
  // remain.
  await store.clear();
  store.close();
  await repository.listWorkerPosts(first);
  expect(await store.readPage(1, 20)).toBeUndefined();
});
