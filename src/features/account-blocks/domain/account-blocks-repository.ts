import type { AccountBlocksApi } from '#api/account-blocks-api.ts';
import type { SignedIn } from '#api/deferred-endpoint.ts';
import { port } from '#runtime/providers/index.ts';

/** Whom the signed-in person doesn't want to meet. */
export type AccountBlocksRepository = SignedIn<AccountBlocksApi>;

export const accountBlocksRepositoryProvider = port<AccountBlocksRepository>('AccountBlocksRepository');
