import { asyncProvider } from '#runtime/providers/index.ts';
import { accountProfileRepositoryProvider } from '../domain/account-profile-repository.ts';

/** What the account can be reached and signed in by. Refresh it after each change. */
export const accountBindingsProvider = asyncProvider('accountBindings', (ref) =>
  ref.watch(accountProfileRepositoryProvider).getBindings(),
);
