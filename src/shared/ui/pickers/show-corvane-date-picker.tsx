import { useState } from 'react';
import { type Navigator, useRoute } from '#runtime/navigation/index.ts';
import { CorvaneButton } from '../buttons/corvane-button.tsx';
import { CorvaneOptionWheel } from './corvane-option-wheel.tsx';
import { CorvanePickerSheet } from './corvane-picker-sheet.tsx';
import {
  boundsOf,
  clampDay,
  type DateRange,
  dateOf,
  dayOf,
  settled,
  turnDay,
  turnMonth,
  turnYear,
} from './date-choice.ts';
import { PickerWheels } from './picker-wheels.tsx';

interface DatePickerOptions {
  title: string;
  firstDate: Date;
  lastDate: Date;
  /** Where the wheels stand at first, as near as the range allows. */
  initialDate: Date;
}

/** Lets the person choose a calendar day. Returns local midnight of that day, or nothing when they close it. */
export function showCorvaneDatePicker(
  navigator: Navigator,
  options: DatePickerOptions,
): Promise<Date | undefined> {
  return navigator.push<Date>(<DatePickerSheet {...options} />, { kind: 'sheet', name: 'date-picker' });
}

function DatePickerSheet({ title, firstDate, lastDate, initialDate }: DatePickerOptions) {
  const route = useRoute<Date>();
  const range: DateRange = { first: dayOf(firstDate), last: dayOf(lastDate) };
  const [choice, setChoice] = useState(() => settled(clampDay(dayOf(initialDate), range)));
  const { year, month, day } = choice.selected;
  const { firstMonth, lastMonth, firstDay, lastDay } = boundsOf(choice.selected, range);
  const firstYear = range.first.year;
  const settle = () => setChoice(({ selected }) => settled(selected));

  return (
    <CorvanePickerSheet title={title} height={0.62}>
      <PickerWheels>
        <CorvaneOptionWheel
          label="年"
          itemCount={range.last.year - firstYear + 1}
          labelOf={(index) => `${firstYear + index}年`}
          selectedIndex={year - firstYear}
          onChanged={(index) => setChoice((before) => turnYear(before, firstYear + index, range))}
          onRested={settle}
        />
        <CorvaneOptionWheel
          label="月"
          itemCount={lastMonth - firstMonth + 1}
          labelOf={(index) => `${firstMonth + index}月`}
          selectedIndex={month - firstMonth}
          onChanged={(index) => setChoice((before) => turnMonth(before, firstMonth + index, range))}
          onRested={settle}
        />
        <CorvaneOptionWheel
          label="日"
          itemCount={lastDay - firstDay + 1}
          labelOf={(index) => `${firstDay + index}日`}
          selectedIndex={day - firstDay}
          onChanged={(index) => setChoice((before) => turnDay(before, firstDay + index, range))}
        />
      </PickerWheels>
      <CorvaneButton size="large" label="确认" onPressed={() => route.close(dateOf(choice.selected))} />
    </CorvanePickerSheet>
  );
}
