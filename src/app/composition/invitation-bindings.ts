/*
 * Binds the customer invitation repository to an API class whose module is fetched by a dynamic
 * import, not together with this module.
 */
import { customerInvitationRepositoryProvider } from '#features/invitation/providers.ts';
import { type Binding, override } from '#runtime/providers/index.ts';
import type { Network } from './network-bindings.ts';

export const invitationBindings = ({ signedIn }: Network): readonly Binding[] => [
  override(
    customerInvitationRepositoryProvider,
    signedIn(async () => (await import('#api/customer-invitation-api.ts')).CustomerInvitationApi),
  ),
];
