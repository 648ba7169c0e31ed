import { expect, test, vi } from 'vitest';
import type { SignedIn } from '#api/deferred-endpoint.ts';
import { workerScheduleRepositoryProvider } from '#api/endpoints.ts';
import type { WorkerScheduleApi } from '#api/worker-schedule-api.ts';
import type { WorkerScheduleSnapshotDto } from '#api/worker-schedule-models.ts';
import { Container, override } from '#runtime/providers/index.ts';
import { followingWeek } from '../domain/schedule-day.ts';
import { saveScheduleDay, workerScheduleProvider } from './worker-schedule.ts';

test('a day shows as it was saved while the schedule still loads again', async () => {
  const startingOn = (startDate: string): WorkerScheduleSnapshotDto => ({
    slotMinutes: 30,
    maximumAdvanceDays: 30,
    startDate,
    weeklyTemplate: [],
    days: [],
  });
  const [before, saved] = [startingOn('2027-03-01'), startingOn('2027-03-02')];
  const getSchedules = vi.fn<SignedIn<WorkerScheduleApi>['getSchedules']>().mockResolvedValueOnce(before);
  const repository = { getSchedules, updateDate: async () => saved };
  const app = new Container([override(workerScheduleRepositoryProvider, repository as never)]);
  app.listen(workerScheduleProvider, () => {});
  await app.outcome(workerScheduleProvider);

  getSchedules.mockReturnValue(new Promise(() => {}));
  void saveScheduleDay(app, followingWeek('2027-03-02'));
  await vi.waitFor(() => expect(getSchedules).toHaveBeenCalledTimes(2));
  expect(app.read(workerScheduleProvider)).toMatchObject({ value: saved, loading: true });
});
