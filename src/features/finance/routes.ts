import { lazyPage, type Navigator } from '#runtime/navigation/index.ts';

const financePage = lazyPage(() =>
  import('./presentation/worker-finance-page.tsx').then((module) => module.WorkerFinancePage),
);

/** What a technician has earned, and when it arrives. */
export const openWorkerFinance = (navigator: Navigator) =>
  navigator.push(financePage({}), { name: 'workerFinance' });
