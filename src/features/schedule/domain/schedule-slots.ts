import type { ScheduleIntervalDto } from '#api/worker-schedule-models.ts';
import { twoDigits } from '#shared/format/dates.ts';

/** A half hour of a day, named by its beginning: `09:30`. */
export type ScheduleSlot = string;

export const slotMinutes = 30;

/** Minutes since midnight as a time of day. The end of the day is `24:00`. */
export const formatScheduleMinute = (minutes: number) =>
  `${twoDigits(Math.floor(minutes / 60))}:${twoDigits(minutes % 60)}`;

export function parseScheduleMinute(time: string) {
  const [hours = 0, minutes = 0] = time.split(':').map(Number);
  return hours * 60 + minutes;
}

const slotsBetween = (from: number, until: number): ScheduleSlot[] =>
  Array.from({ length: Math.max(0, Math.ceil((until - from) / slotMinutes)) }, (_, index) =>
    formatScheduleMinute(from + index * slotMinutes),
  );

export const slotsOfDay: readonly ScheduleSlot[] = slotsBetween(0, 24 * 60);

/** The slots that begin within the intervals. */
export const slotsOf = (intervals: readonly ScheduleIntervalDto[]): ReadonlySet<ScheduleSlot> =>
  new Set(
    intervals.flatMap(({ startTime, endTime }) =>
      slotsBetween(parseScheduleMinute(startTime), parseScheduleMinute(endTime)),
    ),
  );

/** Every slot of which the intervals take a part: a visit from 10:15 to 11:00 takes 10:00 and 10:30. */
export const slotsTouchedBy = (intervals: readonly ScheduleIntervalDto[]): ReadonlySet<ScheduleSlot> =>
  slotsOf(
    intervals.map(({ startTime, endTime }) => {
      const start = parseScheduleMinute(startTime);
      return { startTime: formatScheduleMinute(start - (start % slotMinutes)), endTime };
    }),
  );

/** The same slots as intervals: as few as possible, in order. */
export function intervalsOf(slots: ReadonlySet<ScheduleSlot>): readonly ScheduleIntervalDto[] {
  const starts = [...slots].map(parseScheduleMinute).sort((one, other) => one - other);
  const runs: { from: number; until: number }[] = [];
  for (const start of starts) {
    const last = runs.at(-1);
    if (last?.until === start) last.until += slotMinutes;
    else runs.push({ from: start, until: start + slotMinutes });
  }
  return runs.map(({ from, until }) => ({
    startTime: formatScheduleMinute(from),
    endTime: formatScheduleMinute(until),
  }));
}
