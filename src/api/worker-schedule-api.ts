import { type AccessToken, Endpoint, path, shortTimeoutMs } from './endpoint.ts';
import { itemsOf } from './json/index.ts';
import {
  type ScheduleIntervalDto,
  type WeeklyScheduleDayDto,
  WorkerScheduleSnapshotDto,
  WorkerServiceItemOptionDto,
} from './worker-schedule-models.ts';

/** Whether a day follows the weekly template, is a day off or has hours of its own. */
export type ScheduleDayMode = 'USE_WEEKLY' | 'REST' | 'CUSTOM';

/** When a technician can be booked, and for what. */
export class WorkerScheduleApi extends Endpoint {
  protected override readonly timeoutMs = shortTimeoutMs;

  getSchedules(accessToken: AccessToken) {
    return this.call('GET', path`/worker/schedules`, WorkerScheduleSnapshotDto, {
      accessToken,
      query: { days: 30 },
    });
  }

  updateDate(
    accessToken: AccessToken,
    date: string,
    mode: ScheduleDayMode,
    intervals: readonly ScheduleIntervalDto[],
  ) {
    return this.call('PUT', path`/worker/schedules/dates/${date}`, WorkerScheduleSnapshotDto, {
      accessToken,
      body: { mode, intervals },
    });
  }

  updateWeekly(accessToken: AccessToken, days: readonly WeeklyScheduleDayDto[]) {
    return this.call('PUT', path`/worker/schedules/weekly`, WorkerScheduleSnapshotDto, {
      accessToken,
      body: { days },
    });
  }

  getServiceItems(accessToken: AccessToken) {
    return this.call('GET', path`/worker/service-items`, itemsOf(WorkerServiceItemOptionDto), {
      accessToken,
    });
  }

  /** Takes the ids of all that the technician offers from now on. */
  updateServiceItems(accessToken: AccessToken, serviceItemIds: readonly string[]) {
    return this.call('PUT', path`/worker/service-items`, itemsOf(WorkerServiceItemOptionDto), {
      accessToken,
      body: { serviceItemIds },
    });
  }
}
