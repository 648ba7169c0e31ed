/*
 * Gets the active banners through the repository port and hands the base class both the earlier
 * cached list and the fetch. With retry off, a failed load waits for a reload, such as
 * HomeBanners' button.
 */
import type { HomeBannerModel } from '#api/home-banners-models.ts';
import { notifier } from '#runtime/providers/index.ts';
import { PublicListNotifier } from '#shared/application/public-list-notifier.ts';
import { homeBannerRepositoryProvider } from '../domain/home-banner-repository.ts';

export class HomeBannersController extends PublicListNotifier<HomeBannerModel> {
  protected get cached() {
    return this.ref.read(homeBannerRepositoryProvider).cachedBanners;
  }

  protected fetch() {
    return this.ref.read(homeBannerRepositoryProvider).listActive();
  }
}

export const homeBannersProvider = notifier('homeBanners', () => new HomeBannersController(), {
  retry: false,
});
