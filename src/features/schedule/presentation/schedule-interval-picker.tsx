/*
 * Opens a sheet with two wheels and gives the chosen hours back through the route that the sheet
 * was pushed on. Both wheels work on one state of slot numbers, which become times only for the
 * labels, the summary and the result. The second wheel depends on the first, as its options begin
 * one slot after the chosen start.
 */
import { useState } from 'react';
import type { ScheduleIntervalDto } from '#api/worker-schedule-models.ts';
import { type Navigator, useRoute } from '#runtime/navigation/index.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneOptionWheel } from '#shared/ui/pickers/corvane-option-wheel.tsx';
import { CorvanePickerSheet } from '#shared/ui/pickers/corvane-picker-sheet.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { formatScheduleMinute, slotMinutes, slotsOfDay } from '../domain/schedule-slots.ts';
import styles from './schedule-interval-picker.module.css';

/** Lets the technician choose hours of a day; returns nothing when they close the sheet. */
export const pickScheduleInterval = (navigator: Navigator) =>
  navigator.push<ScheduleIntervalDto>(<ScheduleIntervalPicker />, {
    kind: 'sheet',
    name: 'scheduleInterval',
  });

/** Both are counted in slots since midnight. The end is always behind the start. */
function ScheduleIntervalPicker() {
  const route = useRoute<ScheduleIntervalDto>();
  // Opens at 09:00 to 18:00. A start moved to or past the end pushes the end along: with 18 and
  // 36, choosing 40 gives 40 and 41, or 20:00 to 20:30. The end wheel counts from `start + 1`, so
  // its index 0 is then 41. The last start, 47, leaves 48 as the only end.
  const [{ start, end }, setInterval] = useState({ start: 18, end: 36 });
  // Also takes 48, the end of the day, and gives `24:00`.
  const timeOf = (slots: number) => formatScheduleMinute(slots * slotMinutes);
  const interval = { startTime: timeOf(start), endTime: timeOf(end) };
  return (
    <CorvanePickerSheet title="添加时间段">
      <div className={styles.wheels}>
        <CorvaneText variant="secondary">开始时间</CorvaneText>
        <CorvaneText variant="secondary">结束时间</CorvaneText>
        <CorvaneOptionWheel
          label="开始时间"
          itemCount={slotsOfDay.length}
          labelOf={timeOf}
          selectedIndex={start}
          onChanged={(slot) =>
            setInterval((before) => ({ start: slot, end: Math.max(before.end, slot + 1) }))
          }
          itemExtent={48}
          testId="scheduleIntervalStartWheel"
        />
        <CorvaneOptionWheel
          label="结束时间"
          itemCount={slotsOfDay.length - start}
          labelOf={(index) => timeOf(start + 1 + index)}
          selectedIndex={end - start - 1}
          onChanged={(index) => setInterval((before) => ({ ...before, end: before.start + 1 + index }))}
          itemExtent={48}
          testId="scheduleIntervalEndWheel"
        />
      </div>
      <CorvaneText as="p" className={styles.selection} testId="scheduleIntervalSelection">
        {`${interval.startTime} – ${interval.endTime}`}
      </CorvaneText>
      <CorvaneButton
        size="large"
        expand
        label="确认时间段"
        onPressed={() => route.close(interval)}
        testId="scheduleIntervalConfirm"
      />
    </CorvanePickerSheet>
  );
}
