/*
 * Checks the picture cache on files in memory: shared loads, separate owners, the size limit and a
 * failing write.
 */
import { expect, test, vi } from 'vitest';
import { memoryFiles } from '#platform/files/index.ts';
import { AccountPostMediaCache } from './account-post-media-cache.ts';

const picture = (bytes: number) => async () => new Uint8Array(bytes);

test('a picture is loaded once, for its owner only, and the oldest make room for the newest', async () => {
  const files = memoryFiles();
  const mine = new AccountPostMediaCache(files, 'me/../you', 100);
  const download = vi.fn(picture(40));
  const [one, other] = await Promise.all([
    mine.load('a', 'thumbnail', download),
    mine.load('a', 'thumbnail', download),
  ]);
  expect([one.size, other.size, download.mock.calls.length]).toEqual([40, 40, 1]);
  // Ids are encoded before they become folder names, so `me/../you` doesn't lead into the folder
  // of `you`, and this owner has to download.
  await new AccountPostMediaCache(files, 'you').load('a', 'thumbnail', download);
  expect(download).toHaveBeenCalledTimes(2);

  await new Promise((resolve) => setTimeout(resolve, 5));
  await mine.load('a', 'original', picture(60));
  await new Promise((resolve) => setTimeout(resolve, 5));
  // 40 + 60 just fit into 100. With 30 more it is 130, so the oldest, the thumbnail of 40, goes
  // and 90 remain. The pauses give the files different times to sort by.
  await mine.load('b', 'thumbnail', picture(30));
  await mine.load('a', 'original', download);
  expect(download).toHaveBeenCalledTimes(2);
  await mine.load('a', 'thumbnail', download);
  expect(download).toHaveBeenCalledTimes(3);
});

test('a full disk keeps nobody from seeing a picture', async () => {
  const files = memoryFiles();
  vi.spyOn(files, 'write').mockRejectedValue(new DOMException('', 'QuotaExceededError'));
  expect((await new AccountPostMediaCache(files, 'me').load('a', 'original', picture(9))).size).toBe(9);
});
