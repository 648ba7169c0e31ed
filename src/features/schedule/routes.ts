import { lazyPage, type Navigator } from '#runtime/navigation/index.ts';

const schedulePage = lazyPage(() =>
  import('./presentation/worker-schedule-page.tsx').then((module) => module.WorkerSchedulePage),
);
const serviceItemsPage = lazyPage(() =>
  import('./presentation/worker-service-items-page.tsx').then((module) => module.WorkerServiceItemsPage),
);

/** When a technician can be booked, day by day. */
export const openWorkerSchedule = (navigator: Navigator) =>
  navigator.push(schedulePage({}), { name: 'workerSchedule' });

/** What a technician can be booked for. */
export const openWorkerServiceItems = (navigator: Navigator) =>
  navigator.push(serviceItemsPage({}), { name: 'workerServiceItems' });
