import type { Navigator } from '#runtime/navigation/index.ts';
import { comingPage } from '#shared/ui/states/coming-page.tsx';

/** The technicians whom a customer follows. */
export const openFollowedWorkers = (navigator: Navigator) => navigator.push(comingPage('关注的技师'));

/** Those whose pages a customer has opened. */
export const openViewedWorkers = (navigator: Navigator) => navigator.push(comingPage('浏览记录'));
