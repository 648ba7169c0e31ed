import type { SignedIn } from '#api/deferred-endpoint.ts';
import type { WorkerScheduleApi } from '#api/worker-schedule-api.ts';
import { port } from '#runtime/providers/index.ts';

/** When the signed-in technician can be booked, and for what. */
export type WorkerScheduleRepository = SignedIn<WorkerScheduleApi>;

export const workerScheduleRepositoryProvider = port<WorkerScheduleRepository>('WorkerScheduleRepository');
