import type { ScheduleDayMode } from '#api/worker-schedule-api.ts';
import type { ScheduleIntervalDto, WorkerScheduleDayDto } from '#api/worker-schedule-models.ts';
import { clockText, dateText } from '#shared/format/dates.ts';
import {
  intervalsOf,
  parseScheduleMinute,
  type ScheduleSlot,
  slotsOf,
  slotsOfDay,
  slotsTouchedBy,
} from './schedule-slots.ts';

/** All free slots, those of the weekly template, or a choice of one's own, which may be none. */
export type ScheduleSelectionMode = 'allDay' | 'weeklyTemplate' | 'custom';

/** What the technician has chosen for a day and not saved yet. */
export interface ScheduleDayDraft {
  readonly date: string;
  readonly mode: ScheduleSelectionMode;
  readonly slots: ReadonlySet<ScheduleSlot>;
}

/** A day as the technician sees it. */
export interface ScheduleDaySelection extends ScheduleDayDraft {
  readonly day: WorkerScheduleDayDto;
  readonly booked: ReadonlySet<ScheduleSlot>;
  /** Those that aren't over. */
  readonly visible: readonly ScheduleSlot[];
  /** Those that can be opened and closed. */
  readonly editable: ReadonlySet<ScheduleSlot>;
}

export function selectionOf(
  day: WorkerScheduleDayDto,
  draft: ScheduleDayDraft | undefined,
  now: Date,
): ScheduleDaySelection {
  const booked = slotsTouchedBy(day.bookedIntervals);
  const isToday = day.date === dateText(now);
  const minuteNow = parseScheduleMinute(clockText(now));
  const visible = slotsOfDay.filter((slot) => !isToday || parseScheduleMinute(slot) > minuteNow);
  const editable = new Set(visible.filter((slot) => !booked.has(slot)));
  const slots = slotsOf(day.intervals);
  const saved = { date: day.date, slots, mode: modeOf(day, slots, editable) };
  return { day, booked, visible, editable, ...(draft?.date === day.date ? draft : saved) };
}

function modeOf(
  { source }: WorkerScheduleDayDto,
  slots: ReadonlySet<ScheduleSlot>,
  editable: ReadonlySet<ScheduleSlot>,
): ScheduleSelectionMode {
  if (source === 'WEEKLY') return 'weeklyTemplate';
  const isAllDay = source !== 'REST' && editable.size > 0 && [...editable].every((slot) => slots.has(slot));
  return isAllDay ? 'allDay' : 'custom';
}

/** How many times customers can choose from. */
export const availableCount = ({ slots, editable }: ScheduleDaySelection) =>
  [...slots].filter((slot) => editable.has(slot)).length;

/** Opens or closes one slot, if that is possible. */
export function withToggled(
  { date, slots, editable }: ScheduleDaySelection,
  slot: ScheduleSlot,
): ScheduleDayDraft | undefined {
  if (!editable.has(slot)) return undefined;
  const changed = new Set(slots);
  if (!changed.delete(slot)) changed.add(slot);
  return { date, mode: 'custom', slots: changed };
}

/** Opens or closes all that is free from one slot to another, after what the first one is: a finger slid over them. */
export function withStretch(
  { date, visible, editable, slots }: ScheduleDaySelection,
  first: ScheduleSlot,
  last: ScheduleSlot,
): ScheduleDayDraft {
  const [from = 0, to = 0] = [visible.indexOf(first), visible.indexOf(last)].sort(
    (one, other) => one - other,
  );
  const stretch = new Set(visible.slice(from, to + 1).filter((slot) => editable.has(slot)));
  const others = [...slots].filter((slot) => !stretch.has(slot));
  return { date, mode: 'custom', slots: new Set(slots.has(first) ? others : [...others, ...stretch]) };
}

/** Opens the whole day, also what is booked: a visit may still be cancelled. A second time it closes the day. */
export const withAllToggled = ({ date, mode, visible }: ScheduleDaySelection): ScheduleDayDraft =>
  mode === 'allDay'
    ? { date, mode: 'custom', slots: new Set() }
    : { date, mode: 'allDay', slots: new Set(visible) };

export interface ScheduleDayChange {
  readonly date: string;
  readonly mode: ScheduleDayMode;
  readonly intervals: readonly ScheduleIntervalDto[];
}

/** What is sent to save the day as it is shown. */
export function changeOf({ date, mode, slots }: ScheduleDaySelection): ScheduleDayChange {
  if (mode === 'weeklyTemplate') return followingWeek(date);
  return { date, mode: slots.size === 0 ? 'REST' : 'CUSTOM', intervals: intervalsOf(slots) };
}

export const followingWeek = (date: string): ScheduleDayChange => ({
  date,
  mode: 'USE_WEEKLY',
  intervals: [],
});
