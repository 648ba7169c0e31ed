/** An item of a list that is grouped by day. */
export type WithDayHeading<T> = T & {
  /** The day, above its first item. */
  readonly dayHeading?: string | undefined;
};

/** The items of a list that is sorted by time, the first of each day with that day as its heading. */
export function withDayHeadings<T>(
  items: readonly T[],
  dayOf: (item: T) => string,
): readonly WithDayHeading<T>[] {
  const days = items.map(dayOf);
  return items.map((item, index) => ({
    ...item,
    dayHeading: days[index] === days[index - 1] ? undefined : days[index],
  }));
}
