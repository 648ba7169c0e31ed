/** What others need of a technician's schedule. */
export { workerScheduleProvider } from './application/worker-schedule.ts';
export { workerScheduleRepositoryProvider } from './domain/worker-schedule-repository.ts';
