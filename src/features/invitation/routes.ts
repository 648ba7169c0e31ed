import type { Navigator } from '#runtime/navigation/index.ts';
import { comingPage } from '#shared/ui/states/coming-page.tsx';

export const openInvitation = (navigator: Navigator) => navigator.push(comingPage('邀请好友'));

/** Returns true when an inviter was bound. */
export const openInviterBinding = (navigator: Navigator) => navigator.push<boolean>(comingPage('绑定邀请人'));
