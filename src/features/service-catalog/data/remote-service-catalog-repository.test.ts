/*
 * Checks how the repository joins the backend's pages: each service once, in order, and no request
 * beyond the page that ends the list.
 */
import { expect, test, vi } from 'vitest';
import type { ServiceCatalogApi } from '#api/service-catalog-api.ts';
import { ServiceItemModel } from '#api/service-catalog-models.ts';
import { memoryFiles } from '#platform/files/index.ts';
import { PublicListCache } from '#shared/application/public-list-cache.ts';
import { RemoteServiceCatalogRepository } from './remote-service-catalog-repository.ts';

const service = (id: string) =>
  ServiceItemModel.fromJson({ id, name: `服务${id}`, durationMinutes: 60, priceCents: 19_900 });
const cache = () =>
  new PublicListCache({
    files: memoryFiles(),
    apiBaseUrl: 'https://api.test',
    key: 'services',
    item: ServiceItemModel,
  });

test.each([
  { name: 'every page', pages: [['1', '2'], ['3']], total: 3, ids: ['1', '2', '3'] },
  {
    name: 'a service that moved to the next page once',
    pages: [
      ['1', '2'],
      ['2', '3'],
    ],
    total: 3,
    ids: ['1', '2', '3'],
  },
  { name: 'fewer than promised', pages: [['1'], []], total: 9, ids: ['1'] },
  { name: 'a last page that comes again once', pages: [['1'], ['1']], total: 9, ids: ['1'] },
  { name: 'nothing', pages: [[]], total: 0, ids: [] },
])('lists $name', async ({ pages, total, ids }) => {
  // Pages count from 1, hence `page - 1`. A page outside the table is empty.
  const list = vi.fn<ServiceCatalogApi['list']>(async (page) => ({
    items: (pages[page - 1] ?? []).map(service),
    total,
  }));
  const repository = new RemoteServiceCatalogRepository({ list }, cache());
  expect((await repository.listActiveServices()).map(({ id }) => id)).toEqual(ids);
  // The number of calls shows where the loop stopped. With pages ['1'] and [] and a total of 9,
  // the second page adds nothing, so a third is never requested.
  expect(list).toHaveBeenCalledTimes(pages.length);
  // The repository doesn't wait for the save, so the cache must have the new value by now.
  expect(repository.cachedServices?.map(({ id }) => id)).toEqual(ids);
});
