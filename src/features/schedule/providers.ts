/** What the application's root needs of a technician's schedule. */
export { workerScheduleRepositoryProvider } from './domain/worker-schedule-repository.ts';
