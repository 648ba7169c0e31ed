import type { WireOf } from '#api/json/index.ts';
import type { ScheduleIntervalDto } from '#api/worker-schedule-models.ts';
import { Refusal } from './envelope.ts';

type Interval = WireOf<typeof ScheduleIntervalDto>;

/** Part of a day, in minutes from its midnight. It ends before `until`. */
export interface Hours {
  readonly from: number;
  readonly until: number;
}

const minutesOfDay = 24 * 60;
const mostHoursOfDay = 6;
const twoDigits = (value: number) => String(value).padStart(2, '0');

export function minuteOfDay(time: string) {
  const [hour = 0, minutes = 0] = time.split(':').map(Number);
  return hour * 60 + minutes;
}

const timeText = (minutes: number) => `${twoDigits(Math.floor(minutes / 60))}:${twoDigits(minutes % 60)}`;

export const intervalOf = ({ from, until }: Hours): Interval => ({
  startTime: timeText(from),
  endTime: timeText(until),
});

/** What a technician sent as the hours of a day, in order. Whatever overlaps or is no time is refused. */
export function hoursFrom(intervals: readonly Interval[], most = mostHoursOfDay): readonly Hours[] {
  const hours = intervals
    .map(({ startTime, endTime }) => ({ from: minuteOfDay(startTime), until: minuteOfDay(endTime) }))
    .sort((one, other) => one.from - other.from);
  const areGood =
    hours.length <= most &&
    hours.every(
      ({ from, until }, index) =>
        from < until && until <= minutesOfDay && from >= (hours[index - 1]?.until ?? 0),
    );
  if (!areGood) throw new Refusal(422, 'SCHEDULE_INVALID', '时间段有误，请检查后重试');
  return hours;
}

/** Whether all of it is open, also across hours that touch. */
export function isWithin(open: readonly Hours[], { from, until }: Hours): boolean {
  const first = open.find((hours) => hours.from <= from && from < hours.until);
  return first !== undefined && (until <= first.until || isWithin(open, { from: first.until, until }));
}

/** The part of a time that lies on the day that begins then. */
export function hoursOnDay(midnight: Date, startAt: Date, endAt: Date): Hours | undefined {
  const minutesAt = (time: Date) => (time.getTime() - midnight.getTime()) / 60_000;
  const from = Math.max(0, minutesAt(startAt));
  const until = Math.min(minutesOfDay, minutesAt(endAt));
  return from < until ? { from, until } : undefined;
}
