/** What other features and the app's root need of a technician's service area. */
export {
  keepWorkerServiceAreaFresh,
  switchWorkStatus,
  workerServiceAreaProvider,
} from './application/service-area.ts';
