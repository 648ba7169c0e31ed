import type { ScheduleIntervalDto, WeeklyScheduleDayDto } from '#api/worker-schedule-models.ts';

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
    // Another phone may have made the same hours longer or shorter: what it has opened beside them stays.
    const others = ofDay.reduce((open, { hours }) => open.flatMap((one) => without(one, hours)), saved);
    const added = ofDay.filter(({ isOpen }) => isOpen).map(({ hours }) => hours);
    return { dayOfWeek, intervals: [...others, ...added].sort(byStart) };
  });
}

/** What is left of hours: nothing, all of them, or a part before and one after. */
const without = ({ startTime, endTime }: ScheduleIntervalDto, taken: ScheduleIntervalDto) =>
  [
    { startTime, endTime: endTime < taken.startTime ? endTime : taken.startTime },
    { startTime: startTime > taken.endTime ? startTime : taken.endTime, endTime },
  ].filter((left) => left.startTime < left.endTime);

const byStart = (one: ScheduleIntervalDto, other: ScheduleIntervalDto) =>
  one.startTime < other.startTime ? -1 : 1;

/** Why a day can't have these hours as well; nothing if it can. */
export function refusalOf(intervals: readonly ScheduleIntervalDto[], added: ScheduleIntervalDto) {
  if (added.startTime >= added.endTime) return '结束时间必须晚于开始时间';
  if (intervals.length >= mostIntervalsOfDay) return `每天最多设置 ${mostIntervalsOfDay} 个时段`;
  const overlaps = intervals.some(
    ({ startTime, endTime }) => added.startTime < endTime && startTime < added.endTime,
  );
  return overlaps ? '新时段与已有时段重叠' : undefined;
}
