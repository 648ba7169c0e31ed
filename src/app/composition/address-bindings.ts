import { customerAddressRepositoryProvider } from '#features/address/providers.ts';
import { type Binding, override } from '#runtime/providers/index.ts';
import type { Network } from './network-bindings.ts';

export const addressBindings = ({ signedIn }: Network): readonly Binding[] => [
  override(
    customerAddressRepositoryProvider,
    signedIn(async () => (await import('#api/customer-addresses-api.ts')).CustomerAddressesApi),
  ),
];
