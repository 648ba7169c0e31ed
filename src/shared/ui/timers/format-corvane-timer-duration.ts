import { twoDigits } from '#shared/format/dates.ts';

/** "05:09", and "01:05:09" from an hour on. What has passed already is "00:00". */
export function formatCorvaneTimerDuration(milliseconds: number): string {
  const seconds = Math.max(0, Math.trunc(milliseconds / 1000));
  const parts = [Math.trunc(seconds / 60) % 60, seconds % 60];
  if (seconds >= 3600) parts.unshift(Math.trunc(seconds / 3600));
  return parts.map(twoDigits).join(':');
}
