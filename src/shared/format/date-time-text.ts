const twoDigits = (part: number) => String(part).padStart(2, '0');

/** Local date and time to the minute: `2024-03-05 09:07`. */
export function dateTimeText(date: Date) {
  const day = [date.getFullYear(), twoDigits(date.getMonth() + 1), twoDigits(date.getDate())].join('-');
  return `${day} ${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`;
}
