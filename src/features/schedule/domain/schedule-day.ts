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

/** What the technician has touched on a day and not saved yet. The rest of the day is as the backend has it. */
export interface ScheduleDayDraft {
  readonly date: string;
  /** Missing if only the saved day is meant. */
  readonly mode?: ScheduleSelectionMode | undefined;
  /** Whether each touched slot is open from now on. */
  readonly touched: Readonly<Record<ScheduleSlot, boolean>>;
}

/** A day as the technician sees it. */
export interface ScheduleDaySelection {
  readonly date: string;
  readonly mode: ScheduleSelectionMode;
  /** What is touched of it. */
  readonly draft: ScheduleDayDraft;
  /** Those that are open. */
  readonly slots: ReadonlySet<ScheduleSlot>;
  readonly booked: ReadonlySet<ScheduleSlot>;
  /** Those that aren't over. */
  readonly visible: readonly ScheduleSlot[];
  /** Those that can be opened and closed. */
  readonly editable: ReadonlySet<ScheduleSlot>;
}

export function selectionOf(
  day: WorkerScheduleDayDto,
  edited: ScheduleDayDraft | undefined,
  now: Date,
): ScheduleDaySelection {
  const booked = slotsTouchedBy(day.bookedIntervals);
  const isToday = day.date === dateText(now);
  const minuteNow = parseScheduleMinute(clockText(now));
  const visible = slotsOfDay.filter((slot) => !isToday || parseScheduleMinute(slot) > minuteNow);
  const editable = new Set(visible.filter((slot) => !booked.has(slot)));
  // At midnight a day is over, and what was touched on it can't be saved any more.
  const draft = edited?.date === day.date ? edited : untouched(day.date);
  const { mode, touched } = draft;
  const saved = slotsOf(day.intervals);
  const slots = new Set([...saved, ...Object.keys(touched)].filter((slot) => touched[slot] ?? true));
  return {
    date: day.date,
    mode: mode ?? modeOf(day, slots, editable),
    draft,
    slots,
    booked,
    visible,
    editable,
  };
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
  { draft, slots, editable }: ScheduleDaySelection,
  slot: ScheduleSlot,
): ScheduleDayDraft | undefined {
  if (!editable.has(slot)) return undefined;
  return { ...draft, mode: 'custom', touched: { ...draft.touched, [slot]: !slots.has(slot) } };
}

const allOf = (slots: readonly ScheduleSlot[], isOpen: boolean) =>
  Object.fromEntries(slots.map((slot) => [slot, isOpen]));

/** Opens the whole day, also what is booked: a visit may still be cancelled. A second time it closes the day. */
export function withAllToggled({ date, mode, slots, visible }: ScheduleDaySelection): ScheduleDayDraft {
  const closed = allOf([...slotsOfDay, ...slots], false);
  return mode === 'allDay'
    ? { date, mode: 'custom', touched: closed }
    : { date, mode: 'allDay', touched: { ...closed, ...allOf(visible, true) } };
}

interface ScheduleDayChange {
  readonly date: string;
  readonly mode: ScheduleDayMode;
  readonly intervals: readonly ScheduleIntervalDto[];
}

/** What is sent to save the day as it is shown. */
export function changeOf({ date, mode, slots }: ScheduleDaySelection): ScheduleDayChange {
  if (mode === 'weeklyTemplate') return { date, mode: 'USE_WEEKLY', intervals: [] };
  return { date, mode: slots.size === 0 ? 'REST' : 'CUSTOM', intervals: intervalsOf(slots) };
}

const untouched = (date: string): ScheduleDayDraft => ({ date, touched: {} });

export const followingWeek = (date: string): ScheduleDayDraft => ({
  ...untouched(date),
  mode: 'weeklyTemplate',
});
