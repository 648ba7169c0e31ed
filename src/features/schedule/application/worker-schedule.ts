import type { WeeklyScheduleDayDto } from '#api/worker-schedule-models.ts';
import { asyncProvider, command, lane } from '#runtime/providers/index.ts';
import { refreshAfterAbsence } from '#shared/application/refresh-after-absence.ts';
import type { ScheduleDayChange } from '../domain/schedule-day.ts';
import { workerScheduleRepositoryProvider } from '../domain/worker-schedule-repository.ts';

/** The weekly template and the coming days, as the backend has them. */
export const workerScheduleProvider = asyncProvider('workerSchedule', (ref) => {
  refreshAfterAbsence(ref);
  return ref.watch(workerScheduleRepositoryProvider).getSchedules();
});

/** A day may follow the week, so only one of them changes at a time. */
const scheduleChanges = lane('scheduleChanges');

export const saveScheduleDay = command('saveScheduleDay', {
  lane: scheduleChanges,
  by: () => '',
  find: 'again',
  send: (ref, { date, mode, intervals }: ScheduleDayChange) =>
    ref.read(workerScheduleRepositoryProvider).updateDate(date, mode, intervals),
  renew: (ref) => ref.refresh(workerScheduleProvider),
});

export const saveWeeklySchedule = command('saveWeeklySchedule', {
  lane: scheduleChanges,
  by: () => '',
  find: 'again',
  send: (ref, days: readonly WeeklyScheduleDayDto[]) =>
    ref.read(workerScheduleRepositoryProvider).updateWeekly(days),
  renew: (ref) => ref.refresh(workerScheduleProvider),
});
