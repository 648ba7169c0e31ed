import { locationBackendProvider } from '#core/location/device-location-service.ts';
import { type Binding, override } from '#runtime/providers/index.ts';
import type { Network } from './network-bindings.ts';

export const locationBindings = ({ signedIn }: Network): readonly Binding[] => [
  override(
    locationBackendProvider,
    signedIn(async () => (await import('#api/location-api.ts')).LocationApi),
  ),
];
