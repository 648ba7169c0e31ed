import { lazyPage } from '#runtime/navigation/index.ts';

/** The customer's tab 我的. */
export const customerProfilePage = lazyPage(() =>
  import('./presentation/profile-page.tsx').then((module) => module.ProfilePage),
);

/** The technician's. */
export const workerProfilePage = lazyPage(() =>
  import('./presentation/worker-my-page.tsx').then((module) => module.WorkerMyPage),
);
