import { lazyPage, type Navigator } from '#runtime/navigation/index.ts';

const relationsPage = lazyPage(() =>
  import('./presentation/worker-relations-page.tsx').then((module) => module.WorkerRelationsPage),
);

/** The technicians whom a customer follows. */
export const openFollowedWorkers = (navigator: Navigator) =>
  navigator.push(relationsPage({ kind: 'following' }), { name: 'followedWorkers' });

/** Those whose pages a customer has opened. */
export const openViewedWorkers = (navigator: Navigator) =>
  navigator.push(relationsPage({ kind: 'history' }), { name: 'viewedWorkers' });
