/*
 * Binds the backend for locations and the repository for regions, both to API classes that are
 * fetched by dynamic imports.
 */
import type { Deferred } from '#api/deferred-endpoint.ts';
import type { RegionCodesApi } from '#api/region-codes-api.ts';
import { locationBackendProvider } from '#core/location/device-location-service.ts';
import { type RegionRepository, regionRepositoryProvider } from '#core/regions/region-repository.ts';
import { type Binding, override } from '#runtime/providers/index.ts';
import type { Network } from './network-bindings.ts';

const regionsOf = (api: Deferred<RegionCodesApi>): RegionRepository => ({
  // The API wraps its list in an object, while the repository promises the bare items. A failed
  // request rejects here too, so a caller can tell it from an empty list.
  listChildren: async (parentCode) => (await api.listChildren(parentCode)).items,
});

export const locationBindings = ({ signedIn, deferred }: Network): readonly Binding[] => [
  override(
    locationBackendProvider,
    signedIn(async () => (await import('#api/location-api.ts')).LocationApi),
  ),
  override(
    regionRepositoryProvider,
    regionsOf(deferred(async () => (await import('#api/region-codes-api.ts')).RegionCodesApi)),
  ),
];
