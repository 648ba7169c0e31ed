import { boolean, integer, list, type ModelOf, optional, record, text, withDefault } from './json/index.ts';

/** Times of day, such as `09:30`. A day can end at `24:00`. */
export const ScheduleIntervalDto = record({ startTime: text, endTime: text });
export type ScheduleIntervalDto = ModelOf<typeof ScheduleIntervalDto>;

/** When a technician is open on a day of every week. Monday is 1, Sunday 7. */
export const WeeklyScheduleDayDto = record({ dayOfWeek: integer, intervals: list(ScheduleIntervalDto) });
export type WeeklyScheduleDayDto = ModelOf<typeof WeeklyScheduleDayDto>;

export const WorkerScheduleDayDto = record({
  date: text,
  dayOfWeek: integer,
  /** `WEEKLY` follows the template, `REST` is a day off, others were set by hand. */
  source: text,
  intervals: withDefault(list(ScheduleIntervalDto), []),
  /** Taken by orders. */
  bookedIntervals: withDefault(list(ScheduleIntervalDto), []),
});
export type WorkerScheduleDayDto = ModelOf<typeof WorkerScheduleDayDto>;

/** The weekly template and the coming days. */
export const WorkerScheduleSnapshotDto = record({
  slotMinutes: integer,
  maximumAdvanceDays: integer,
  startDate: text,
  weeklyTemplate: list(WeeklyScheduleDayDto),
  days: list(WorkerScheduleDayDto),
});
export type WorkerScheduleSnapshotDto = ModelOf<typeof WorkerScheduleSnapshotDto>;

/** A service that the technician may offer. */
export const WorkerServiceItemOptionDto = record({
  id: text,
  name: text,
  subtitle: optional(text),
  durationMinutes: integer,
  priceCents: integer,
  coverImageUrl: optional(text),
  /** Whether the technician is good enough at it: `APPROVED`, `PENDING`, `REJECTED`. */
  qualificationStatus: optional(text),
  rejectionReason: optional(text),
  selected: boolean,
});
export type WorkerServiceItemOptionDto = ModelOf<typeof WorkerServiceItemOptionDto>;
