import type { ScheduleIntervalDto, WeeklyScheduleDayDto } from '#api/worker-schedule-models.ts';
import { parseScheduleMinute } from './schedule-slots.ts';

export const mostIntervalsOfDay = 6;

/** Hours that somebody has added to a week, or removed: `{ '1 09:00 18:00': true }` adds them to Monday. */
export type TouchedHours = Readonly<Partial<Record<string, boolean>>>;

export const nameOfHours = (dayOfWeek: number, { startTime, endTime }: ScheduleIntervalDto) =>
  `${dayOfWeek} ${startTime} ${endTime}`;

/** All seven days as the backend takes them, Monday first. Of what is saved, only the hours that are touched change. */
export function weekWith(
  touched: TouchedHours,
  template: readonly WeeklyScheduleDayDto[],
): readonly WeeklyScheduleDayDto[] {
  const changes = Object.entries(touched).map(([name, isOpen]) => {
    const [day, startTime = '', endTime = ''] = name.split(' ');
    return { dayOfWeek: Number(day), isOpen, hours: { startTime, endTime } };
  });
  return [1, 2, 3, 4, 5, 6, 7].map((dayOfWeek) => {
    const ofDay = changes.filter((change) => change.dayOfWeek === dayOfWeek);
    const saved = template.flatMap((day) => (day.dayOfWeek === dayOfWeek ? day.intervals : []));
    // Another phone may have made the same hours longer or shorter.
    const others = saved.filter((one) => !ofDay.some(({ hours }) => overlap(one, hours)));
    const added = ofDay.filter(({ isOpen }) => isOpen).map(({ hours }) => hours);
    return { dayOfWeek, intervals: [...others, ...added].sort(byStart) };
  });
}

const byStart = (one: ScheduleIntervalDto, other: ScheduleIntervalDto) =>
  parseScheduleMinute(one.startTime) - parseScheduleMinute(other.startTime);

const overlap = (one: ScheduleIntervalDto, other: ScheduleIntervalDto) =>
  parseScheduleMinute(one.startTime) < parseScheduleMinute(other.endTime) &&
  parseScheduleMinute(other.startTime) < parseScheduleMinute(one.endTime);

/** Why a day can't have these hours as well; nothing if it can. */
export function refusalOf(intervals: readonly ScheduleIntervalDto[], added: ScheduleIntervalDto) {
  if (parseScheduleMinute(added.startTime) >= parseScheduleMinute(added.endTime)) {
    return '结束时间必须晚于开始时间';
  }
  if (intervals.length >= mostIntervalsOfDay) return `每天最多设置 ${mostIntervalsOfDay} 个时段`;
  return intervals.some((one) => overlap(one, added)) ? '新时段与已有时段重叠' : undefined;
}
