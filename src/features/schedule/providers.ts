/** What others need of a technician's schedule. */
export { workerScheduleProvider } from './application/worker-schedule.ts';
