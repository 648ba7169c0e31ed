/** What other features draw with, and the hooks that go with it. */
export { useAccountBlocking } from './presentation/use-account-blocking.ts';
export { useWithoutBlocked } from './presentation/use-without-blocked.ts';
