import { lazyPage, type Navigator } from '#runtime/navigation/index.ts';

const travelPage = lazyPage(() =>
  import('./presentation/worker-travel-management-page.tsx').then(
    (module) => module.WorkerTravelManagementPage,
  ),
);

/** From where, how far and how a technician travels to customers. */
export const openWorkerTravel = (navigator: Navigator) =>
  navigator.push(travelPage({}), { name: 'workerTravel' });
