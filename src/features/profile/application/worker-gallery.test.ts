import { expect, test } from 'vitest';
import { ApiConnectionException } from '#api/client/errors.ts';
import { workerProfileRepositoryProvider } from '#api/endpoints.ts';
import { Container, override } from '#runtime/providers/index.ts';
import { remainingGallerySlots, uploadGalleryImages } from './worker-gallery.ts';

const photo = (id: string, status: string) => ({ id, status, sortOrder: undefined });

test('rejected photos take no room', () => {
  const items = ['APPROVED', 'PENDING', 'REJECTED', 'REJECTED'].map((status, id) => photo(`${id}`, status));
  expect(remainingGallerySlots({ maximumImages: 9, items })).toBe(7);
  expect(remainingGallerySlots({ maximumImages: 1, items })).toBe(0);
});

test('photos that have arrived stay when a later one fails, and whoever leaves sends no more', async () => {
  const arrived: string[] = [];
  const app = new Container([
    override(workerProfileRepositoryProvider, {
      getGallery: async () => ({ maximumImages: 9, items: arrived.map((id) => photo(id, 'PENDING')) }),
      async uploadGalleryImage(path: string) {
        if (path === 'lost') throw new ApiConnectionException(undefined, { effect: 'none' });
        arrived.push(path);
        return photo(path, 'PENDING');
      },
    } as never),
  ]);
  const progress: number[] = [];
  const upload = (paths: readonly string[], goesOn = () => true) =>
    uploadGalleryImages(app, paths, { onProgress: (done) => progress.push(done), goesOn });

  await expect(upload(['a', 'lost', 'b'])).rejects.toThrow(/^已提交 1 张，剩余 2 张未完成。网络连接失败/);
  await expect(upload(['lost', 'b'])).rejects.toThrow(/^网络连接失败/);
  expect(progress).toEqual([0, 1, 0]);
  await upload(['c', 'd'], () => !arrived.includes('c'));
  expect(arrived).toEqual(['a', 'c']);
});
