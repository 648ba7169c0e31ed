import { useValue } from '#runtime/providers/index.ts';
import { serverTimeProvider } from '#shared/application/server-time.ts';
import { monthDayText } from '#shared/format/dates.ts';

const minute = 60;
const hour = 60 * minute;
const day = 24 * hour;

/** Grows with the time, also in an app that stays open. */
export const useCorvanePostTime = (time: Date) =>
  useValue(serverTimeProvider, (now) => corvanePostTimeLabel(time, now));

/** How long ago a post was shown: `刚刚`, `5分钟前`, `3小时前`, `7天前`, then its date. */
export function corvanePostTimeLabel(time: Date, now: Date): string {
  const seconds = (now.getTime() - time.getTime()) / 1000;
  if (seconds < minute) return '刚刚';
  if (seconds < hour) return `${Math.floor(seconds / minute)}分钟前`;
  if (seconds < day) return `${Math.floor(seconds / hour)}小时前`;
  if (seconds < 8 * day) return `${Math.floor(seconds / day)}天前`;
  return monthDayText(time);
}
