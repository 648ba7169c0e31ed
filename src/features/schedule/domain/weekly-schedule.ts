import type { ScheduleIntervalDto, WeeklyScheduleDayDto } from '#api/worker-schedule-models.ts';
import { parseScheduleMinute } from './schedule-slots.ts';

export const mostIntervalsOfDay = 6;

/** Which hours there are in a week, so that each can be added or removed by itself: `1 09:00 18:00` is a Monday's. */
export type Week = Readonly<Partial<Record<string, boolean>>>;

export const nameOfHours = (dayOfWeek: number, { startTime, endTime }: ScheduleIntervalDto) =>
  `${dayOfWeek} ${startTime} ${endTime}`;

export const weekOf = (template: readonly WeeklyScheduleDayDto[]): Week =>
  Object.fromEntries(
    template.flatMap(({ dayOfWeek, intervals }) =>
      intervals.map((hours) => [nameOfHours(dayOfWeek, hours), true]),
    ),
  );

/** All seven days as the backend takes them, Monday first. */
export function templateOf(week: Week): readonly WeeklyScheduleDayDto[] {
  const hours = Object.keys(week)
    .filter((name) => week[name])
    .sort()
    .map((name) => name.split(' '));
  return [1, 2, 3, 4, 5, 6, 7].map((dayOfWeek) => ({
    dayOfWeek,
    intervals: hours
      .filter(([day]) => day === `${dayOfWeek}`)
      .map(([, startTime = '', endTime = '']) => ({ startTime, endTime })),
  }));
}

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
