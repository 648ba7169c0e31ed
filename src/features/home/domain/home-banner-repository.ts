import type { HomeBannerModel } from '#api/home-banners-models.ts';
import { port } from '#runtime/providers/index.ts';

export interface HomeBannerRepository {
  /** What an earlier start has saved, if that isn't too old. */
  readonly cachedBanners: readonly HomeBannerModel[] | undefined;
  listActive(): Promise<readonly HomeBannerModel[]>;
}

export const homeBannerRepositoryProvider = port<HomeBannerRepository>('HomeBannerRepository');
