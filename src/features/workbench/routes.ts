import { lazyPage } from '#runtime/navigation/index.ts';

const homePage = lazyPage(() => import('./presentation/worker-home-page.tsx').then((m) => m.WorkerHomePage));

/** The technician's first tab: the day at a glance. */
export const workerHomePage = () => homePage({});
