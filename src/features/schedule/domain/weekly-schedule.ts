import type { ScheduleIntervalDto, WeeklyScheduleDayDto } from '#api/worker-schedule-models.ts';
import { parseScheduleMinute } from './schedule-slots.ts';

export const mostIntervalsOfDay = 6;

/** The hours of each day of the week: 1 is Monday, 7 is Sunday. */
export type Week = Readonly<Partial<Record<number, readonly ScheduleIntervalDto[]>>>;

/** All seven days, also those that the template leaves out. */
export const weekOf = (template: readonly WeeklyScheduleDayDto[]): Week => ({
  ...Object.fromEntries([1, 2, 3, 4, 5, 6, 7].map((dayOfWeek) => [dayOfWeek, []])),
  ...Object.fromEntries(template.map(({ dayOfWeek, intervals }) => [dayOfWeek, intervals])),
});

/** The same as the backend takes it, Monday first. */
export const templateOf = (week: Week): readonly WeeklyScheduleDayDto[] =>
  Object.entries(week).map(([dayOfWeek, intervals = []]) => ({ dayOfWeek: Number(dayOfWeek), intervals }));

/** Why a day can't have these hours as well; nothing if it can. */
export function refusalOf(intervals: readonly ScheduleIntervalDto[], added: ScheduleIntervalDto) {
  const [start, end] = [parseScheduleMinute(added.startTime), parseScheduleMinute(added.endTime)];
  if (start >= end) return '结束时间必须晚于开始时间';
  if (intervals.length >= mostIntervalsOfDay) return `每天最多设置 ${mostIntervalsOfDay} 个时段`;
  const overlaps = intervals.some(
    ({ startTime, endTime }) => start < parseScheduleMinute(endTime) && parseScheduleMinute(startTime) < end,
  );
  return overlaps ? '新时段与已有时段重叠' : undefined;
}

export const withInterval = (intervals: readonly ScheduleIntervalDto[], added: ScheduleIntervalDto) =>
  [...intervals, added].sort(
    (one, other) => parseScheduleMinute(one.startTime) - parseScheduleMinute(other.startTime),
  );
