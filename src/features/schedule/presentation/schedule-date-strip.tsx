/*
 * Draws one chip for each day and reports the date of the one that is pressed. The choice itself
 * belongs to the parent: it comes back as `selected`, which marks the chip and makes the effect
 * scroll it into view.
 */
import { clsx } from 'clsx';
import { useEffect, useRef } from 'react';
import type { WorkerScheduleDayDto } from '#api/worker-schedule-models.ts';
import { smoothly } from '#runtime/gestures/less-motion.ts';
import { dateText } from '#shared/format/dates.ts';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import styles from './schedule-date-strip.module.css';
import { weekdayName } from './weekday-name.ts';

interface ScheduleDateStripProps {
  days: readonly WorkerScheduleDayDto[];
  /** The date of the day that is shown. */
  selected: string;
  onSelected: (date: string) => void;
}

/** The coming days in a row, to choose one. */
export function ScheduleDateStrip({ days, selected, onSelected }: ScheduleDateStripProps) {
  const strip = useRef<HTMLDivElement>(null);
  // Runs after the first rendering and whenever the selected date changes, also if the parent
  // changes it without a press. The chip is found by its `data-date`; if no day has that date,
  // nothing scrolls.
  useEffect(() => {
    const chip = strip.current?.querySelector(`[data-date="${selected}"]`);
    chip?.scrollIntoView({ inline: 'center', block: 'nearest', behavior: smoothly() });
  }, [selected]);
  return (
    <div ref={strip} className={styles.strip}>
      {days.map(({ date, dayOfWeek }) => {
        // `Number` drops the leading zeros: `2027-03-02` becomes 3 and 2, shown as `3.2`.
        const [month, day] = date.split('-').slice(1).map(Number);
        const isToday = date === dateText(new Date());
        const weekday = weekdayName(dayOfWeek);
        return (
          <CorvanePressable
            key={date}
            className={clsx(styles.chip, date === selected && styles.selected)}
            onPressed={() => onSelected(date)}
            semanticLabel={`${month}月${day}日 ${weekday}${isToday ? '，今天' : ''}`}
            aria-pressed={date === selected}
            data-date={date}
          >
            <span className={styles.weekday}>{isToday ? '今天' : weekday}</span>
            <span>{`${month}.${day}`}</span>
          </CorvanePressable>
        );
      })}
    </div>
  );
}
