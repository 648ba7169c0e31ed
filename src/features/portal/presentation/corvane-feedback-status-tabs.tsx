import { clsx } from 'clsx';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { useTextScale } from '#shared/ui/theme/text-scale.tsx';
import styles from './corvane-feedback-status-tabs.module.css';

interface CorvaneFeedbackStatusTabsProps<Status> {
  selected: Status;
  onChanged: (status: Status) => void;
  /** Each status with its label, in the order of the tabs. */
  options: readonly (readonly [status: Status, label: string])[];
}

/** Filters feedback or reports by status. Large texts get two tabs in a row instead of four. */
export function CorvaneFeedbackStatusTabs<Status extends string | undefined>({
  selected,
  onChanged,
  options,
}: CorvaneFeedbackStatusTabsProps<Status>) {
  const columns = 14 * useTextScale() > 20 ? 2 : 4;
  return (
    <div
      className={styles.tabs}
      style={{ gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))` }}
      role="tablist"
    >
      {options.map(([status, label]) => (
        <CorvanePressable
          key={label}
          className={clsx(styles.tab, status === selected && styles.selected)}
          onPressed={() => onChanged(status)}
          role="tab"
          aria-selected={status === selected}
        >
          {label}
        </CorvanePressable>
      ))}
    </div>
  );
}
