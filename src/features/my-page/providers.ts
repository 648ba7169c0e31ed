/** What the app's root needs of the tabs 我的. */
export { keepWorkerMyStatisticsFresh } from './application/worker-my-statistics.ts';
