/** What other features and the application's root need of a technician's service area. */
export { workerServiceAreaProvider } from './application/worker-service-area-controller.ts';
export { workerServiceAreaRepositoryProvider } from './domain/worker-service-area-repository.ts';
