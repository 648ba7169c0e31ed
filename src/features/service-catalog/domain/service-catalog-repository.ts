import type { ServiceItemModel } from '#api/service-catalog-models.ts';
import { port } from '#runtime/providers/index.ts';

export interface ServiceCatalogRepository {
  /** What an earlier start has saved, if that isn't too old. */
  readonly cachedServices: readonly ServiceItemModel[] | undefined;
  /** All services that can be booked, in the backend's order. */
  listActiveServices(): Promise<readonly ServiceItemModel[]>;
}

export const serviceCatalogRepositoryProvider = port<ServiceCatalogRepository>('ServiceCatalogRepository');
