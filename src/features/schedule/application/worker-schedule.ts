import { workerScheduleRepositoryProvider } from '#api/endpoints.ts';
import type { WorkerScheduleSnapshotDto } from '#api/worker-schedule-models.ts';
import { StateError } from '#core/errors/state-error.ts';
import { command, lane, type Providers } from '#runtime/providers/index.ts';
import { answeredRecord, showAnswer } from '#shared/application/answered-record.ts';
import { refreshAfterAbsence } from '#shared/application/refresh-after-absence.ts';
import { todayProvider } from '#shared/application/today.ts';
import { savedNow } from '#shared/application/touched.ts';
import { changeOf, type ScheduleDayDraft, selectionOf } from '../domain/schedule-day.ts';
import { type TouchedHours, weekWith } from '../domain/weekly-schedule.ts';

/** The weekly template and the coming days, as the backend has them. */
export const workerScheduleProvider = answeredRecord('workerSchedule', (ref) => {
  refreshAfterAbsence(ref);
  // The days that can be set begin with today.
  ref.watch(todayProvider);
  return ref.watch(workerScheduleRepositoryProvider).getSchedules();
});

/**
 * The answer shows at once. It may cover fewer days than were loaded: the others stay, or the chosen one would be gone.
 * Customers may have booked meanwhile, so all of it is read again.
 */
async function renewSchedule(ref: Providers, answer: WorkerScheduleSnapshotDto | undefined) {
  if (answer && ref.exists(workerScheduleProvider)) {
    const known = ref.read(workerScheduleProvider).value?.days ?? [];
    const lastDate = answer.days.at(-1)?.date ?? '';
    const days = [...answer.days, ...known.filter(({ date }) => date > lastDate)];
    await showAnswer(ref, workerScheduleProvider, { ...answer, days });
  }
  await ref.refresh(workerScheduleProvider);
}

/** A day may follow the week, so only one of them changes at a time. */
const scheduleChanges = lane('scheduleChanges');

export const saveScheduleDay = command('saveScheduleDay', {
  lane: scheduleChanges,
  find: 'again',
  tellsElsewhere: '排班可能未保存，请返回查看',
  async send(ref, draft: ScheduleDayDraft) {
    const schedules = ref.read(workerScheduleRepositoryProvider);
    const { days } = await savedNow(() => schedules.getSchedules());
    const day = days.find(({ date }) => date === draft.date);
    if (!day) throw new StateError('该日期已无法排班');
    const { date, mode, intervals } = changeOf(selectionOf(day, draft, new Date()));
    return schedules.updateDate(date, mode, intervals);
  },
  renew: (ref, _, answer) => renewSchedule(ref, answer),
});

export const saveWeeklySchedule = command('saveWeeklySchedule', {
  lane: scheduleChanges,
  find: 'again',
  tellsElsewhere: '每周模板可能未保存，请返回查看',
  async send(ref, touched: TouchedHours) {
    const schedules = ref.read(workerScheduleRepositoryProvider);
    const { weeklyTemplate } = await savedNow(() => schedules.getSchedules());
    return schedules.updateWeekly(weekWith(touched, weeklyTemplate));
  },
  renew: (ref, _, answer) => renewSchedule(ref, answer),
});
