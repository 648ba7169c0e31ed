import { dateText, twoDigits } from '#shared/format/dates.ts';

/** When a visit begins. */
export interface BookingTime {
  /** `2027-01-31` */
  readonly date: string;
  /** Empty until one is chosen. */
  readonly startTime: string;
}

/** The times at which a technician can come, by day (`2027-01-31`), in the backend's order. */
export type SlotsByDate = ReadonlyMap<string, readonly string[]>;

/** Public transport can be taken to visits that begin before 22:00. */
const transitEndMinute = 22 * 60;

/** The minutes since midnight of a time such as `14:30`; not a number if it isn't one. */
export function minuteOfDay(time: string): number {
  const [, hours, minutes] = /^(\d+):(\d+)$/.exec(time) ?? [];
  return Number(hours) * 60 + Number(minutes);
}

/** The time of so many minutes after midnight: `08:00`. Midnight at the end of the day is `24:00`. */
export const timeOfMinute = (minute: number) =>
  [Math.floor(minute / 60), minute % 60].map(twoDigits).join(':');

/** `3.7` for 7 March. */
export const shortDate = (date: string) => date.split('-').slice(1).map(Number).join('.');

/** Without a time nothing speaks against it. */
export const bookingTransitAvailable = (startTime: string) =>
  startTime === '' || minuteOfDay(startTime) < transitEndMinute;

/** Whether a visit can still be booked so short before it begins. `now` is the backend's time. */
export const isBookingTimeAllowed = (date: string, leadMinutes: number, startTime: string, now: Date) =>
  new Date(`${date}T${startTime}`).getTime() >= now.getTime() + leadMinutes * 60_000;

const halfHours = Array.from({ length: 48 }, (_, index) => timeOfMinute(index * 30));

/** The times to choose from: the technician's own, or without one every half hour that isn't too close. */
export function availableBookingTimeOptions(
  date: string,
  leadMinutes: number,
  slots: SlotsByDate | undefined,
  now: Date,
): readonly string[] {
  if (slots) return slots.get(date) ?? [];
  return halfHours.filter((time) => isBookingTimeAllowed(date, leadMinutes, time, now));
}

/** The day to begin with: the given one, or the first with times if that has none. */
export function initialBookingDate(date: string, slots: SlotsByDate | undefined): string {
  if (!slots || slots.get(date)?.length) return date;
  return [...slots].find(([, times]) => times.length > 0)?.[0] ?? date;
}

/** Today and the four days after it, as the person counts them. */
export function bookingDays(today: Date): readonly string[] {
  return [0, 1, 2, 3, 4].map((days) =>
    dateText(new Date(today.getFullYear(), today.getMonth(), today.getDate() + days)),
  );
}
