/** A day of the calendar. Months count from 1. */
export interface Day {
  readonly year: number;
  readonly month: number;
  readonly day: number;
}

export interface DateRange {
  readonly first: Day;
  readonly last: Day;
}

/** What the three wheels show. */
interface DateChoice {
  readonly selected: Day;
  /**
   * The day as it was before a wheel began to turn. A wheel that spins past February on its way from January to
   * March must not turn the 31st into the 29th.
   */
  readonly wanted: Day;
}

export const dayOf = (date: Date): Day => ({
  year: date.getFullYear(),
  month: date.getMonth() + 1,
  day: date.getDate(),
});

export const dateOf = ({ year, month, day }: Day) => new Date(year, month - 1, day);

const daysIn = (year: number, month: number) => new Date(year, month, 0).getDate();

/** What can be chosen on each wheel while `selected` is. */
export function boundsOf({ year, month }: Day, { first, last }: DateRange) {
  const isFirstYear = year === first.year;
  const isLastYear = year === last.year;
  return {
    firstMonth: isFirstYear ? first.month : 1,
    lastMonth: isLastYear ? last.month : 12,
    firstDay: isFirstYear && month === first.month ? first.day : 1,
    lastDay: isLastYear && month === last.month ? last.day : daysIn(year, month),
  };
}

export function clampDay(day: Day, { first, last }: DateRange): Day {
  if (dateOf(day) < dateOf(first)) return first;
  return dateOf(day) > dateOf(last) ? last : day;
}

export function turnYear({ wanted }: DateChoice, year: number, range: DateRange): DateChoice {
  const { firstMonth, lastMonth } = boundsOf({ ...wanted, year }, range);
  const month = Math.min(Math.max(wanted.month, firstMonth), lastMonth);
  return { wanted, selected: fitted({ year, month, day: wanted.day }, range) };
}

export function turnMonth({ selected, wanted }: DateChoice, month: number, range: DateRange): DateChoice {
  return {
    wanted: { ...wanted, month },
    selected: fitted({ year: selected.year, month, day: wanted.day }, range),
  };
}

export function turnDay({ selected }: DateChoice, day: number, range: DateRange): DateChoice {
  return settled(fitted({ ...selected, day }, range));
}

/** The wheel has come to rest: what it shows now is what the person wants. */
export const settled = (selected: Day): DateChoice => ({ selected, wanted: selected });

function fitted({ year, month, day }: Day, range: DateRange): Day {
  return clampDay({ year, month, day: Math.min(day, daysIn(year, month)) }, range);
}
