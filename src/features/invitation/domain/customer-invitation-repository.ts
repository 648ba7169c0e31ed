/*
 * Names the signed-in invitation API as this feature's repository and declares the port by which
 * it is provided under that type.
 */
import type { CustomerInvitationApi } from '#api/customer-invitation-api.ts';
import type { SignedIn } from '#api/deferred-endpoint.ts';
import { port } from '#runtime/providers/index.ts';

/** The customer's own code, and who invited them. */
export type CustomerInvitationRepository = SignedIn<CustomerInvitationApi>;

export const customerInvitationRepositoryProvider = port<CustomerInvitationRepository>(
  'CustomerInvitationRepository',
);
