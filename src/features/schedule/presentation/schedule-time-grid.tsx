/*
 * Shows the half hours of a selection as buttons, with a legend for their looks. The grid keeps no
 * state: a tap turns the current selection into a new draft and hands it to the parent, which has
 * to pass a new selection back for the change to show.
 */
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { CorvaneEmpty } from '#shared/ui/states/corvane-empty.tsx';
import { type ScheduleDayDraft, type ScheduleDaySelection, withToggled } from '../domain/schedule-day.ts';
import styles from './schedule-time-grid.module.css';

/**
 * Shared by the legend and the grid. The keys go into `data-look` for the styles, and the texts
 * are also read out with each slot.
 */
const looks = { open: '可接单', rest: '休息', booked: '已预约' } as const;
type Look = keyof typeof looks;

/** What the colours of the grid mean. */
export const ScheduleLegend = () => (
  <div className={styles.legend}>
    {(Object.keys(looks) as Look[]).map((look) => (
      <span key={look} className={styles.meaning}>
        <span className={styles.dot} data-look={look}>
          {look === 'booked' && <CorvaneIcon icon="lock" size={10} />}
        </span>
        {looks[look]}
      </span>
    ))}
  </div>
);

interface ScheduleTimeGridProps {
  selection: ScheduleDaySelection;
  /** Missing while nothing can be changed. */
  onChanged: ((draft: ScheduleDayDraft) => void) | undefined;
}

/** Every half hour of a day that isn't over. A tap opens or closes one. */
export function ScheduleTimeGrid({ selection, onChanged }: ScheduleTimeGridProps) {
  const { visible, booked, slots } = selection;
  if (visible.length === 0) return <CorvaneEmpty type="history" title="今天的时间已过，请选择其他日期" />;
  return (
    <div className={styles.grid} data-testid="workerScheduleTimeGrid">
      {visible.map((slot) => {
        // A booking comes first: a slot that is both booked and open shows the lock.
        const look: Look = booked.has(slot) ? 'booked' : slots.has(slot) ? 'open' : 'rest';
        // Stays `undefined` while nothing can be changed or when `withToggled` refuses the slot,
        // as it does for a booked one. The button then gets no handler.
        const change = onChanged && withToggled(selection, slot);
        return (
          <CorvanePressable
            key={slot}
            className={styles.slot}
            data-look={look}
            onPressed={change && (() => onChanged(change))}
            semanticLabel={`${slot}，${looks[look]}`}
            aria-pressed={look === 'open'}
            testId={`workerScheduleTimeSlot_${slot}`}
          >
            {look === 'booked' && <CorvaneIcon icon="lock" size={12} />}
            {slot}
          </CorvanePressable>
        );
      })}
    </div>
  );
}
