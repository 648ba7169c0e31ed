import { workerScheduleRepositoryProvider } from '#api/endpoints.ts';
import type { WeeklyScheduleDayDto, WorkerScheduleSnapshotDto } from '#api/worker-schedule-models.ts';
import { command, lane, type Providers } from '#runtime/providers/index.ts';
import { answeredRecord, showAnswer } from '#shared/application/answered-record.ts';
import { refreshAfterAbsence } from '#shared/application/refresh-after-absence.ts';
import { todayProvider } from '#shared/application/today.ts';
import type { ScheduleDayChange } from '../domain/schedule-day.ts';

/** The weekly template and the coming days, as the backend has them. */
export const workerScheduleProvider = answeredRecord('workerSchedule', (ref) => {
  refreshAfterAbsence(ref);
  // The days that can be set begin with today.
  ref.watch(todayProvider);
  return ref.watch(workerScheduleRepositoryProvider).getSchedules();
});

/** The answer shows at once. Customers may have booked meanwhile, so all of it is read again. */
async function renewSchedule(ref: Providers, answer: WorkerScheduleSnapshotDto | undefined) {
  if (answer) await showAnswer(ref, workerScheduleProvider, answer);
  await ref.refresh(workerScheduleProvider);
}

/** A day may follow the week, so only one of them changes at a time. */
const scheduleChanges = lane('scheduleChanges');

export const saveScheduleDay = command('saveScheduleDay', {
  lane: scheduleChanges,
  by: () => '',
  find: 'again',
  send: (ref, { date, mode, intervals }: ScheduleDayChange) =>
    ref.read(workerScheduleRepositoryProvider).updateDate(date, mode, intervals),
  renew: (ref, _, answer) => renewSchedule(ref, answer),
});

export const saveWeeklySchedule = command('saveWeeklySchedule', {
  lane: scheduleChanges,
  by: () => '',
  find: 'again',
  send: (ref, days: readonly WeeklyScheduleDayDto[]) =>
    ref.read(workerScheduleRepositoryProvider).updateWeekly(days),
  renew: (ref, _, answer) => renewSchedule(ref, answer),
});
