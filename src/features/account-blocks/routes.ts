import { lazyPage, type Navigator } from '#runtime/navigation/index.ts';

const blockedAccountsPage = lazyPage(() =>
  import('./presentation/blocked-accounts-page.tsx').then((module) => module.BlockedAccountsPage),
);

/** The people whom the signed-in person has blocked. */
export const openBlockedAccounts = (navigator: Navigator) =>
  navigator.push(blockedAccountsPage(), { name: 'blockedAccounts' });
