/*
 * Provides the bookable services by telling the shared list notifier where its two sources are:
 * the saved list and the backend's list. Both come from the same repository, so tests or the app
 * can replace them together.
 */
import type { ServiceItemModel } from '#api/service-catalog-models.ts';
import { notifier } from '#runtime/providers/index.ts';
import { PublicListNotifier } from '#shared/application/public-list-notifier.ts';
import { serviceCatalogRepositoryProvider } from '../domain/service-catalog-repository.ts';

/** All services that can be booked. */
export class ServiceCatalogController extends PublicListNotifier<ServiceItemModel> {
  protected get cached() {
    return this.ref.read(serviceCatalogRepositoryProvider).cachedServices;
  }

  protected fetch() {
    return this.ref.read(serviceCatalogRepositoryProvider).listActiveServices();
  }
}

export const serviceCatalogProvider = notifier('serviceCatalog', () => new ServiceCatalogController(), {
  retry: false,
});
