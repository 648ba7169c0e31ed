import { HomeBannersApi } from '#api/home-banners-api.ts';
import { HomeBannerModel } from '#api/home-banners-models.ts';
import { ServiceCatalogApi } from '#api/service-catalog-api.ts';
import { ServiceItemModel } from '#api/service-catalog-models.ts';
import type { AppConfig } from '#core/config/app-config.ts';
import { RemoteHomeBannerRepository } from '#features/home/data/remote-home-banner-repository.ts';
import { homeBannerRepositoryProvider } from '#features/home/providers.ts';
import { RemoteServiceCatalogRepository } from '#features/service-catalog/data/remote-service-catalog-repository.ts';
import { serviceCatalogRepositoryProvider } from '#features/service-catalog/providers.ts';
import { files } from '#platform/files/index.ts';
import { type Binding, fill, override } from '#runtime/providers/index.ts';
import { startupLoadsProvider } from '#shared/application/feature-slots.ts';
import { PublicListCache } from '#shared/application/public-list-cache.ts';
import type { Network } from './network-bindings.ts';

/** What everybody sees first: the services and the banners above them. */
export function shopWindowBindings({ endpoint }: Network, { apiBaseUrl }: AppConfig): readonly Binding[] {
  const services = new PublicListCache({
    files,
    apiBaseUrl,
    key: 'service-catalog',
    item: ServiceItemModel,
  });
  const banners = new PublicListCache({ files, apiBaseUrl, key: 'home-banners', item: HomeBannerModel });
  return [
    override(
      serviceCatalogRepositoryProvider,
      new RemoteServiceCatalogRepository(endpoint(ServiceCatalogApi), services),
    ),
    override(homeBannerRepositoryProvider, new RemoteHomeBannerRepository(endpoint(HomeBannersApi), banners)),
    fill(startupLoadsProvider, () => Promise.all([services.load(), banners.load()])),
  ];
}
