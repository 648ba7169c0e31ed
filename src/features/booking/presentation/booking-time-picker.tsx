/*
 * Opens a sheet with a row of days and a grid of start times, and gives the chosen pair back
 * through the route. The date and the time are held as one state: another day clears the time,
 * since a time offered on one day may not be offered on the next. The button to confirm has no
 * handler until a time is chosen, so a result has both parts.
 */
import { clsx } from 'clsx';
import { useState } from 'react';
import { ServerClock } from '#api/client/server-clock.ts';
import { type Navigator, useRoute } from '#runtime/navigation/index.ts';
import { useValue } from '#runtime/providers/index.ts';
import { todayProvider } from '#shared/application/today.ts';
import { comingDayText, dayOf } from '#shared/format/dates.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { CorvanePickerSheet } from '#shared/ui/pickers/corvane-picker-sheet.tsx';
import { CorvaneEmpty } from '#shared/ui/states/corvane-empty.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { FitWidth } from '#shared/ui/text/fit-width.tsx';
import {
  availableBookingTimeOptions,
  type BookingTime,
  bookingDays,
  initialBookingDate,
  type SlotsByDate,
  shortDate,
} from '../domain/booking-time-rules.ts';
import styles from './booking-time-picker.module.css';

/**
 * The date and startTime it extends are what the booking has now. They only set where the sheet
 * starts; later changes to them are not followed.
 */
interface BookingTimePickerProps extends BookingTime {
  leadMinutes: number;
  /** The technician's times, if there is a technician. */
  slots: SlotsByDate | undefined;
}

/** Lets a customer choose when a visit begins; returns nothing when they close the sheet. */
export const pickBookingTime = (navigator: Navigator, props: BookingTimePickerProps) =>
  navigator.push<BookingTime>(<BookingTimePicker {...props} />, { kind: 'sheet', name: 'bookingTime' });

/**
 * Everything but the lead time and the slots is gathered in shown, to keep the pair from outside
 * apart from the date and startTime that the customer changes here.
 */
function BookingTimePicker({ leadMinutes, slots, ...shown }: BookingTimePickerProps) {
  const route = useRoute<BookingTime>();
  const today = dayOf(useValue(todayProvider));
  // Reads the clock anew on each call, so a later render works from a later time. It is shared by
  // the first state and the grid, which keeps both on the same rules.
  const optionsOf = (date: string) =>
    availableBookingTimeOptions(date, leadMinutes, slots, ServerClock.instance.now());
  // The function runs only when the sheet is mounted, so a choice made since then is not
  // overwritten by the next render.
  const [{ date, startTime }, setTime] = useState(() => {
    const first = initialBookingDate(shown.date, slots);
    // The first day may differ from the one shown before, so the old time is checked against that
    // day's own options. With 09:00 chosen before and only 10:00 and 10:30 on offer, startTime
    // becomes empty and the customer has to choose again.
    return { date: first, startTime: optionsOf(first).includes(shown.startTime) ? shown.startTime : '' };
  });
  // Worked out on each render for the day in the state. With no times left, a notice stands above
  // the empty grid.
  const options = optionsOf(date);
  return (
    <CorvanePickerSheet title="选择预约时间" height={0.84} maxHeight={680}>
      <div className={styles.days} role="radiogroup" aria-label="日期" data-testid="bookingDateList">
        {bookingDays(today).map((day) => (
          <CorvanePressable
            key={day}
            className={clsx(styles.day, day === date && styles.selected)}
            onPressed={() => setTime({ date: day, startTime: '' })}
            role="radio"
            aria-checked={day === date}
          >
            <FitWidth align="center">{comingDayText(dayOf(day), today)}</FitWidth>
            <span className={styles.date}>{shortDate(day)}</span>
          </CorvanePressable>
        ))}
      </div>
      <CorvaneText as="h3" className={styles.heading}>
        开始时间
      </CorvaneText>
      <div className={styles.times}>
        {options.length === 0 && <CorvaneEmpty type="history" title="当天暂无时段" />}
        <div className={styles.grid} role="radiogroup" aria-label="开始时间" data-testid="bookingTimeGrid">
          {options.map((time) => (
            <CorvanePressable
              key={time}
              className={clsx(styles.time, time === startTime && styles.selected)}
              onPressed={() => setTime({ date, startTime: time })}
              role="radio"
              aria-checked={time === startTime}
            >
              {time}
            </CorvanePressable>
          ))}
        </div>
      </div>
      <CorvaneButton
        size="large"
        expand
        label="确认预约时间"
        onPressed={startTime ? () => route.close({ date, startTime }) : undefined}
      />
    </CorvanePickerSheet>
  );
}
