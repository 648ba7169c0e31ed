import type { CustomerAddressesApi } from '#api/customer-addresses-api.ts';
import type { SignedIn } from '#api/deferred-endpoint.ts';
import { port } from '#runtime/providers/index.ts';

/** The places at which the signed-in customer wants to be visited. */
export type CustomerAddressRepository = SignedIn<CustomerAddressesApi>;

export const customerAddressRepositoryProvider = port<CustomerAddressRepository>('CustomerAddressRepository');
