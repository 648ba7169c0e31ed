/*
 * Fetches the active banners from the API and passes each successful answer to the cache, which
 * cachedBanners reads without a request.
 */
import type { HomeBannersApi } from '#api/home-banners-api.ts';
import type { HomeBannerModel } from '#api/home-banners-models.ts';
import type { PublicListCache } from '#shared/application/public-list-cache.ts';
import type { HomeBannerRepository } from '../domain/home-banner-repository.ts';

export class RemoteHomeBannerRepository implements HomeBannerRepository {
  readonly #api: HomeBannersApi;
  readonly #cache: PublicListCache<HomeBannerModel>;

  constructor(api: HomeBannersApi, cache: PublicListCache<HomeBannerModel>) {
    this.#api = api;
    this.#cache = cache;
  }

  get cachedBanners() {
    return this.#cache.value;
  }

  async listActive() {
    const banners = await this.#api.list();
    // Not awaited, so the caller gets the banners without waiting for the save. A failed request
    // throws before this.
    void this.#cache.save(banners);
    return banners;
  }
}
