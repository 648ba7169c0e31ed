/*
 * Checks how saving a day updates a schedule that is already loaded. A container gets a fake
 * repository with two methods, loads two days, then saves the first while one read fails and the
 * final reload hangs. The state must show the saved day and keep the other one, still marked as
 * loading.
 */
import { expect, test, vi } from 'vitest';
import { ApiConnectionException } from '#api/client/errors.ts';
import type { SignedIn } from '#api/deferred-endpoint.ts';
import { workerScheduleRepositoryProvider } from '#api/endpoints.ts';
import type { WorkerScheduleApi } from '#api/worker-schedule-api.ts';
import type { WorkerScheduleSnapshotDto } from '#api/worker-schedule-models.ts';
import { Container, override } from '#runtime/providers/index.ts';
import { followingWeek } from '../domain/schedule-day.ts';
import { saveScheduleDay, workerScheduleProvider } from './worker-schedule.ts';

/**
 * Days differ only by date and source, so the source tells a saved day from the loaded one.
 */
const dayOn = (date: string, source = 'CUSTOM') => ({
  date,
  dayOfWeek: 1,
  source,
  intervals: [],
  bookedIntervals: [],
});
/**
 * The second date is 28 days after the first, beyond the single day that the save answers with.
 */
const [monday, later] = ['2027-03-01', '2027-03-29'];

test('a day shows as it was saved while the schedule still loads again, and no loaded day goes', async () => {
  const scheduleOf = (...days: WorkerScheduleSnapshotDto['days']): WorkerScheduleSnapshotDto => ({
    slotMinutes: 30,
    maximumAdvanceDays: 30,
    startDate: monday,
    weeklyTemplate: [],
    days,
  });
  const loaded = scheduleOf(dayOn(monday), dayOn(later));
  const getSchedules = vi.fn<SignedIn<WorkerScheduleApi>['getSchedules']>().mockResolvedValue(loaded);
  const updateDate = async () => {
    // From here on reads never settle, which holds the provider in its loading state for the check
    // at the end.
    getSchedules.mockReturnValue(new Promise(() => {}));
    return scheduleOf(dayOn(monday, 'WEEKLY'));
  };
  const repository = { getSchedules, updateDate };
  const app = new Container([override(workerScheduleRepositoryProvider, repository as never)]);
  // Listening keeps the provider in existence; the saved answer is merged only if it exists.
  app.listen(workerScheduleProvider, () => {});
  await app.outcome(workerScheduleProvider);

  // The technician leaves a Wi-Fi, which breaks one connection.
  getSchedules.mockRejectedValueOnce(new ApiConnectionException());
  // Not awaited, because the save ends with the reload that never settles. Its first read meets
  // the single rejection; a repeated read gets the loaded days.
  void saveScheduleDay(app, followingWeek(monday));
  // Monday comes from the answer, and the later day stays because its date is greater than the
  // last one answered.
  const shown = scheduleOf(dayOn(monday, 'WEEKLY'), dayOn(later));
  await vi.waitFor(() =>
    expect(app.read(workerScheduleProvider)).toMatchObject({ value: shown, loading: true }),
  );
});
