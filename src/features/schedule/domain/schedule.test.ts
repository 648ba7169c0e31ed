/*
 * Checks how a day's selection, its slots and the hours of a week are worked out, by literal
 * expectations and by one large comparison. The random test builds weeks, passes each day through
 * `selectionOf` and `changeOf`, and holds the result against a model that is slow but simple. The
 * tap test feeds each draft back into `selectionOf`, since a draft becomes a selection again only
 * together with its day and the time.
 */
import { expect, test } from 'vitest';
import type { ScheduleIntervalDto, WorkerScheduleDayDto } from '#api/worker-schedule-models.ts';
import { randomNumbers } from '#runtime/async/testing/random-numbers.ts';
import { clockText, dateText } from '#shared/format/dates.ts';
import {
  availableCount,
  changeOf,
  type ScheduleDaySelection,
  selectionOf,
  withAllToggled,
  withToggled,
} from './schedule-day.ts';
import { formatScheduleMinute, intervalsOf, slotsOfDay } from './schedule-slots.ts';
import { refusalOf, type TouchedHours, weekWith } from './weekly-schedule.ts';

/**
 * Splits `09:00-10:00` at the dash into one interval.
 */
const hours = (...times: string[]): ScheduleIntervalDto[] =>
  times.map((time) => {
    const [startTime = '', endTime = ''] = time.split('-');
    return { startTime, endTime };
  });

/**
 * The given fields are spread last, so they win over these defaults.
 */
const dayOf = (day: Partial<WorkerScheduleDayDto>): WorkerScheduleDayDto => ({
  date: '2027-03-02',
  dayOfWeek: 2,
  source: 'CUSTOM',
  intervals: [],
  bookedIntervals: [],
  ...day,
});
/**
 * Months count from 0, so this is noon on 1 March 2027. The default date of `dayOf` is the day
 * after, so none of its slots are over yet.
 */
const earlier = new Date(2027, 2, 1, 12);

test('10,000 random weeks show the same times as a plain model that looks at every five minutes', () => {
  for (let week = 1; week <= 10_000; week += 1) {
    // The week number feeds the generator and also stands in the failure message, which ties a
    // mismatch to its week.
    const random = randomNumbers(week);
    const upTo = (most: number) => Math.floor(random() * (most + 1));
    // Makes up to `count` intervals of one to nine steps, unsorted and possibly overlapping. With
    // step 30, a start at 1410 and five steps would end at 1560, so the end is cut to 1440, which
    // is `24:00`.
    const someHours = (step: number, count: number) =>
      Array.from({ length: upTo(count) }, () => {
        const start = upTo(1440 / step - 1) * step;
        return [start, Math.min(1440, start + (1 + upTo(8)) * step)] as const;
      });
    // The clock stands somewhere on the first day, so only the day with index 0 can have slots
    // that are over.
    const now = new Date(2027, 2, 1, upTo(23), upTo(59));
    const template = Array.from({ length: 7 }, () => someHours(30, 6));
    for (let index = 0; index < 7; index += 1) {
      const date = new Date(2027, 2, 1 + index);
      // `undefined` follows the template, while an empty list is a day of rest. `someHours` can
      // come out empty as well, so `source` goes by the length and not by the branch taken here.
      const own = random() < 0.4 ? (random() < 0.3 ? [] : someHours(30, 6)) : undefined;
      const open = own ?? template[index] ?? [];
      const bookings = someHours(5, 3);
      const intervals = (times: typeof open) =>
        times.map(([from, until]) => ({
          startTime: formatScheduleMinute(from),
          endTime: formatScheduleMinute(until),
        }));
      const source = own ? (own.length > 0 ? 'CUSTOM' : 'REST') : 'WEEKLY';
      const shown = selectionOf(
        dayOf({
          date: dateText(date),
          source,
          intervals: intervals(open),
          bookedIntervals: intervals(bookings),
        }),
        undefined,
        now,
      );

      // The end is exclusive: hours until 10:00 don't cover minute 600.
      const isIn = (times: typeof open, minute: number) =>
        times.some(([from, until]) => from <= minute && minute < until);
      // Five-minute samples are enough, because open hours begin and end on multiples of 30 and
      // bookings on multiples of 5. A slot is open only if all six samples are, but one sample
      // makes it booked: a visit from 10:15 takes the slot 10:00 through minute 615.
      const model = slotsOfDay.map((slot, place) => {
        const minutes = [0, 5, 10, 15, 20, 25].map((minute) => place * 30 + minute);
        return {
          slot,
          isOpen: minutes.every((minute) => isIn(open, minute)),
          isBooked: minutes.some((minute) => isIn(bookings, minute)),
          isOver: index === 0 && slot <= clockText(now),
        };
      });
      const namesOf = (slots: typeof model) => slots.map(({ slot }) => slot).join();
      const ahead = model.filter(({ isOver }) => !isOver);
      const free = ahead.filter(({ isBooked }) => !isBooked);
      const opened = namesOf(model.filter(({ isOpen }) => isOpen));
      // What is saved unchanged opens the same times.
      const saved = selectionOf(dayOf(changeOf({ ...shown, mode: 'custom' })), undefined, earlier);
      // `shown.slots` is sorted because its hours were made in random order. `saved.slots` is left
      // as it is, so the saved hours must also come out in order.
      const seen = [
        [...shown.visible],
        [...shown.editable],
        [availableCount(shown)],
        [...shown.slots].sort(),
        [...saved.slots],
      ].map((slots) => slots.join());
      const available = free.filter(({ isOpen }) => isOpen).length;
      const wanted = [namesOf(ahead), namesOf(free), String(available), opened, opened];
      // `expect` runs only on a mismatch, which spares 70,000 deep comparisons and still prints
      // the lists that differ.
      if (seen.join(' ') !== wanted.join(' ')) expect(seen, `week ${week}, day ${index}`).toEqual(wanted);
    }
  }
});

// Booked slots don't count against a full day: with 23:30 taken by a visit, hours until 23:30 are
// `allDay`. In the last case no free slot is left after noon, and the mode is `custom` although
// the hours cover the whole day.
test('a day is what its source and its hours say', () => {
  const free = hours('00:00-24:00');
  const modes = [
    dayOf({ source: 'WEEKLY', intervals: free }),
    dayOf({ source: 'REST' }),
    dayOf({ intervals: free }),
    dayOf({ intervals: hours('00:00-23:30') }),
    dayOf({ intervals: hours('00:00-23:30'), bookedIntervals: hours('23:45-24:00') }),
    dayOf({ date: dateText(earlier), intervals: free, bookedIntervals: hours('12:15-24:00') }),
  ].map((day) => selectionOf(day, undefined, earlier).mode);
  expect(modes).toEqual(['weeklyTemplate', 'custom', 'allDay', 'custom', 'allDay', 'custom']);
});

test('taps open and close what is free, and are saved as hours', () => {
  const day = dayOf({
    source: 'WEEKLY',
    intervals: hours('09:00-10:00'),
    bookedIntervals: hours('12:15-13:00'),
  });
  const follow = selectionOf(day, undefined, earlier);
  expect(changeOf(follow)).toEqual({ date: day.date, mode: 'USE_WEEKLY', intervals: [] });
  expect(withToggled(follow, '12:00')).toBeUndefined();

  const tap = (selection: ScheduleDaySelection, slot: string) =>
    selectionOf(day, withToggled(selection, slot), earlier);
  // 09:00 and 09:30 are open at first. The taps open 10:00 and 23:30 and close 09:00, which leaves
  // 09:30 and 10:00 as one interval and 23:30 as another that ends at `24:00`.
  const later = tap(tap(tap(follow, '10:00'), '23:30'), '09:00');
  expect(changeOf(later)).toEqual({
    date: day.date,
    mode: 'CUSTOM',
    intervals: hours('09:30-10:30', '23:30-24:00'),
  });

  const all = selectionOf(day, withAllToggled(later), earlier);
  // What is booked opens, too: were the visit cancelled, somebody else could have that time.
  expect(changeOf(all).intervals).toEqual(hours('00:00-24:00'));
  const closed = withAllToggled(all);
  const none = selectionOf(day, closed, earlier);
  expect(changeOf(none)).toEqual({ date: day.date, mode: 'REST', intervals: [] });
  // At midnight another day takes the place of the one that was being changed.
  const next = { ...day, date: '2027-03-03' };
  // The draft made for 2 March must be ignored for 3 March, so the `WEEKLY` source decides again.
  expect(changeOf(selectionOf(next, closed, earlier)).mode).toBe('USE_WEEKLY');
});

test('hours of a week may touch, but not overlap, and there are six at most', () => {
  const morning = hours('09:00-12:00');
  const [noon, late, backwards] = hours('12:00-14:00', '11:30-13:00', '14:00-14:00');
  if (!noon || !late || !backwards) throw new Error('three hours');
  expect(refusalOf(morning, noon)).toBeUndefined();
  expect(refusalOf([...morning, noon], late)).toBe('新时段与已有时段重叠');
  expect(refusalOf([], backwards)).toBe('结束时间必须晚于开始时间');
  // Starts an hour apart leave gaps, so `intervalsOf` merges none of them and gives six intervals.
  // Noon overlaps none, so only the count can refuse it.
  const full = intervalsOf(new Set(['00:00', '01:00', '02:00', '03:00', '04:00', '05:00']));
  expect(refusalOf(full, noon)).toBe('每天最多设置 6 个时段');
});

test('only the hours that somebody has touched change in a week, also where another phone has made them shorter or longer', () => {
  const [early, late] = hours('07:00-08:00', '20:00-21:00');
  const saved = [{ dayOfWeek: 1, intervals: hours('07:00-08:00', '09:00-17:00') }];
  const monday = (touched: TouchedHours) => weekWith(touched, saved)[0]?.intervals;
  // Removing 09:00 to 18:00 also clears the saved 09:00 to 17:00, which lies wholly within it.
  expect(monday({ '1 09:00 18:00': false, '1 20:00 21:00': true })).toEqual([early, late]);
  expect(monday({ '1 09:00 18:00': true })).toEqual(hours('07:00-08:00', '09:00-18:00'));
  expect(monday({ '1 09:00 12:00': false })).toEqual(hours('07:00-08:00', '12:00-17:00'));
  // The added hours cut 07:00 to 08:00 down to 07:30. Intervals that merely touch stay separate.
  expect(monday({ '1 07:30 09:00': true })).toEqual(hours('07:00-07:30', '07:30-09:00', '09:00-17:00'));
  const days = weekWith({ '7 07:00 08:00': true }, saved).map(({ intervals }) => intervals.length);
  expect(days).toEqual([2, 0, 0, 0, 0, 0, 1]);
});
