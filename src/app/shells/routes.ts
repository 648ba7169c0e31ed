import { lazyPage } from '#runtime/navigation/index.ts';

export const customerShell = lazyPage(() =>
  import('./customer-shell.tsx').then((module) => module.CustomerShell),
);
export const workerShell = lazyPage(() => import('./worker-shell.tsx').then((module) => module.WorkerShell));
