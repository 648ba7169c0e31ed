import { accountProfileRepositoryProvider } from '#api/endpoints.ts';
import { asyncProvider } from '#runtime/providers/index.ts';

/** What the account can be reached and signed in by. Refresh it after each change. */
export const accountBindingsProvider = asyncProvider('accountBindings', (ref) =>
  ref.watch(accountProfileRepositoryProvider).getBindings(),
);
