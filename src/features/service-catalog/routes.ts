import type { Navigator } from '#runtime/navigation/index.ts';
import { comingPage } from '#shared/ui/states/coming-page.tsx';

/** All services. */
export const openServices = (navigator: Navigator) => navigator.push(comingPage('全部服务'));
