import type { Navigator } from '#runtime/navigation/index.ts';
import { comingPage } from '#shared/ui/states/coming-page.tsx';

/** The people whom the signed-in person has blocked. */
export const openBlockedAccounts = (navigator: Navigator) => navigator.push(comingPage('黑名单'));
