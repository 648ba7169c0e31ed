import type { AccountProfileApi } from '#api/account-profile-api.ts';
import type { SignedIn } from '#api/deferred-endpoint.ts';
import { port } from '#runtime/providers/index.ts';

/** The signed-in person's profile, phone number, e-mail address and bound accounts. */
export type AccountProfileRepository = SignedIn<AccountProfileApi>;

export const accountProfileRepositoryProvider = port<AccountProfileRepository>('AccountProfileRepository');
