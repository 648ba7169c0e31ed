/*
 * Joins the pages of the service API into one list and hands it to the cache, which also supplies
 * `cachedServices`.
 */
import type { ServiceCatalogApi } from '#api/service-catalog-api.ts';
import type { ServiceItemModel } from '#api/service-catalog-models.ts';
import type { PublicListCache } from '#shared/application/public-list-cache.ts';
import type { ServiceCatalogRepository } from '../domain/service-catalog-repository.ts';

export class RemoteServiceCatalogRepository implements ServiceCatalogRepository {
  readonly #api: Pick<ServiceCatalogApi, 'list'>;
  readonly #cache: PublicListCache<ServiceItemModel>;

  constructor(api: Pick<ServiceCatalogApi, 'list'>, cache: PublicListCache<ServiceItemModel>) {
    this.#api = api;
    this.#cache = cache;
  }

  get cachedServices() {
    return this.#cache.value;
  }

  async listActiveServices() {
    // A service that moves to the next page meanwhile comes twice.
    const services = new Map<string, ServiceItemModel>();
    // Ends when the total is reached or a page adds nothing new, so a total that is too high can't
    // keep it going. Pages ['1', '2'] and ['2', '3'] with total 3 give sizes 2 and 3, then it
    // stops.
    for (let page = 1, isLast = false; !isLast; page += 1) {
      const known = services.size;
      const { items, total } = await this.#api.list(page);
      for (const item of items) if (!services.has(item.id)) services.set(item.id, item);
      isLast = services.size === known || services.size >= total;
    }
    const list = [...services.values()];
    // Reached only when every page has loaded, so a failed request leaves the cache as it was.
    void this.#cache.save(list);
    return list;
  }
}
