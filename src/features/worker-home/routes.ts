import { comingPage } from '#shared/ui/states/coming-page.tsx';

/** The technician's first tab: the day at a glance. */
export const workerHomePage = () => comingPage('工作台');
