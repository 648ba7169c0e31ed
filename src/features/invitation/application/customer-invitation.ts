import { customerInvitationRepositoryProvider } from '#api/endpoints.ts';
import { asyncProvider } from '#runtime/providers/index.ts';

/** The code that the signed-in customer hands out. */
export const customerInvitationProvider = asyncProvider('customerInvitation', (ref) =>
  ref.watch(customerInvitationRepositoryProvider).summary(),
);

/** Who invited the signed-in customer, or whether they can still say so. */
export const inviterBindingProvider = asyncProvider('inviterBinding', (ref) =>
  ref.watch(customerInvitationRepositoryProvider).binding(),
);
