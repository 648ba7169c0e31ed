/** `7` as `07`. */
export const twoDigits = (part: number) => String(part).padStart(2, '0');

/** Local date, as the backend and the date fields write it: `2024-03-05`. */
export function dateText(date: Date) {
  return [
    String(date.getFullYear()).padStart(4, '0'),
    twoDigits(date.getMonth() + 1),
    twoDigits(date.getDate()),
  ].join('-');
}

/** The beginning of the local day that such a text stands for. */
export const dayOf = (date: string) => new Date(`${date}T00:00`);

/** `2024.03.05`, as coupons write the end of their time. */
export const dottedDateText = (date: Date) => dateText(date).replaceAll('-', '.');

/** Local time of day: `09:07`. */
export function clockText(date: Date) {
  return `${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`;
}

/** Local date and time to the minute: `2024-03-05 09:07`. */
export function dateTimeText(date: Date) {
  return `${dateText(date)} ${clockText(date)}`;
}

/** Local date and time to the second: `2024-03-05 09:07:42`. */
export function exactTimeText(date: Date) {
  return `${dateTimeText(date)}:${twoDigits(date.getSeconds())}`;
}

/** `3月5日` */
export function monthDayText(date: Date) {
  return `${date.getMonth() + 1}月${date.getDate()}日`;
}

/** `3月5日 09:07`, as appointments are written. */
export function monthDayTimeText(date: Date) {
  return `${monthDayText(date)} ${clockText(date)}`;
}

/** `2024年3月5日` */
export function fullDayText(date: Date) {
  return `${date.getFullYear()}年${monthDayText(date)}`;
}

/** `周二` */
export function weekdayText(date: Date) {
  return `周${'日一二三四五六'[date.getDay()]}`;
}

/** How many midnights lie between two moments on this device: 1 from today to tomorrow, -1 to yesterday. */
export function daysBetween(from: Date, to: Date) {
  // In UTC every day has 24 hours, which days with a change of the clocks don't.
  const day = (date: Date) => Date.UTC(date.getFullYear(), date.getMonth(), date.getDate()) / 86_400_000;
  return day(to) - day(from);
}

/** A day to come: `今天`, `明天`, `后天`, then its weekday. */
export function comingDayText(date: Date, today = new Date()) {
  return ['今天', '明天', '后天'][daysBetween(today, date)] ?? weekdayText(date);
}

/** A day gone by: `今天`, `昨天`, then its date, with the year if it was another one. */
export function pastDayText(date: Date, today = new Date()) {
  const sameYear = date.getFullYear() === today.getFullYear();
  return ['今天', '昨天'][daysBetween(date, today)] ?? (sameYear ? monthDayText(date) : fullDayText(date));
}
