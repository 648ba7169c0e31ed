/*
 * Edits the weekly template as a set of touched hours laid over what is saved. Each rendering
 * combines both through `weekWith`, and the day cards report additions and removals as changes to
 * that set. Saving sends the touched hours, not the week as drawn, and closes the page with `true`
 * once it has succeeded.
 */
import type { ScheduleIntervalDto, WeeklyScheduleDayDto } from '#api/worker-schedule-models.ts';
import { type Navigator, useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { useLoadedAnew, useTouched } from '#shared/application/touched.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvaneBottomButton } from '#shared/ui/bars/corvane-bottom-action-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneIconButton } from '#shared/ui/buttons/corvane-icon-button.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { failureToast } from '#shared/ui/toast/failure-toast.ts';
import { saveWeeklySchedule, workerScheduleProvider } from '../application/worker-schedule.ts';
import {
  mostIntervalsOfDay,
  nameOfHours,
  refusalOf,
  type TouchedHours,
  weekWith,
} from '../domain/weekly-schedule.ts';
import { pickScheduleInterval } from './schedule-interval-picker.tsx';
import { weekdayCharacter, weekdayName } from './weekday-name.ts';
import styles from './weekly-schedule-page.module.css';

/** Edits the hours that days have unless they are set by themselves; returns true when they were saved. */
export const openWeeklySchedule = (navigator: Navigator) =>
  navigator.push<boolean>(<WeeklySchedulePage />, { name: 'weeklySchedule' });

function WeeklySchedulePage() {
  const providers = useProviders();
  const route = useRoute<boolean>();
  useLoadedAnew(workerScheduleProvider);
  // Until a template has loaded, the empty list gives seven days without hours, because `weekWith`
  // always returns the whole week.
  const template = useValue(workerScheduleProvider, ({ value }) => value?.weeklyTemplate) ?? [];
  // Holds only the changes, under names such as `1 09:00 18:00`, and no copy of the week. A
  // template that arrives later is therefore combined with them and doesn't overwrite them.
  const { touched, touch } = useTouched<TouchedHours>({});
  // The page closes only after the save has resolved. If it fails, `route.close` is skipped and
  // the page stays open with its changes. While it runs, the days are `inert`, so nothing can be
  // touched that the save under way wouldn't include.
  const saving = useAction(
    async () => {
      await saveWeeklySchedule(providers, touched);
      route.close(true);
    },
    failureToast('模板保存失败，请检查时间段', []),
  );
  return (
    <CorvanePage
      appBar={<CorvaneAppBar title="每周排班模板" />}
      bottomBar={
        <CorvaneBottomButton
          label="保存每周模板"
          loading={saving.isBusy}
          onPressed={() => void saving.run()}
        />
      }
    >
      <div className={styles.days} inert={saving.isBusy}>
        {weekWith(touched, template).map((day) => (
          <DayCard
            key={day.dayOfWeek}
            day={day}
            onChanged={(hours, isOpen) => touch({ [nameOfHours(day.dayOfWeek, hours)]: isOpen })}
          />
        ))}
      </div>
    </CorvanePage>
  );
}

interface DayCardProps {
  /**
   * Has the touched changes already applied, so hours just added count towards the limit and can
   * be removed like saved ones.
   */
  day: WeeklyScheduleDayDto;
  /** Adds hours, or removes them. */
  onChanged: (hours: ScheduleIntervalDto, isOpen: boolean) => void;
}

/**
 * Shows one day and keeps no hours itself. Removing an interval reports exactly the hours shown,
 * so for hours that were just added the same name switches from `true` to `false`, and `weekWith`
 * then leaves them out.
 */
function DayCard({ day: { dayOfWeek, intervals }, onChanged }: DayCardProps) {
  const route = useRoute();
  const name = weekdayName(dayOfWeek);
  // Waits for the sheet, then checks the choice against the day before reporting it. With 09:00 to
  // 12:00 present, 12:00 to 14:00 is added, but 11:30 to 13:00 only brings up a toast.
  const add = async () => {
    const added = await pickScheduleInterval(route);
    // The sheet was closed without a choice, so the day stays as it is.
    if (!added) return;
    // This has to come before `onChanged`: `weekWith` doesn't refuse overlapping hours, but cuts
    // the saved ones to make room.
    const refusal = refusalOf(intervals, added);
    if (refusal) CorvaneToast.info(refusal);
    else onChanged(added, true);
  };
  return (
    <CorvaneSurfaceCard padding={14} radius={16} testId={`weeklyScheduleDay_${dayOfWeek}`}>
      <div className={styles.day}>
        <span className={styles.badge} data-open={intervals.length > 0}>
          {weekdayCharacter(dayOfWeek)}
        </span>
        <div className={styles.texts}>
          <CorvaneText as="h2" variant="itemTitle">
            {name}
          </CorvaneText>
          <CorvaneText as="div" variant="secondary">
            {intervals.length === 0 ? '当天休息' : `可接单 ${intervals.length} 个时段`}
          </CorvaneText>
        </div>
        <CorvaneButton
          type="tonal"
          size="small"
          icon="add"
          label="添加"
          semanticLabel={`${name}添加时段`}
          onPressed={intervals.length < mostIntervalsOfDay ? () => void add() : undefined}
        />
      </div>
      {intervals.length > 0 && (
        <div className={styles.intervals}>
          {intervals.map((hours) => (
            <span key={nameOfHours(dayOfWeek, hours)} className={styles.interval}>
              <CorvaneIcon icon="clock" size={14} />
              {`${hours.startTime} – ${hours.endTime}`}
              <CorvaneIconButton
                icon="close"
                iconSize={14}
                size="compact"
                semanticLabel={`删除时段 ${hours.startTime} 到 ${hours.endTime}`}
                onPressed={() => onChanged(hours, false)}
              />
            </span>
          ))}
        </div>
      )}
    </CorvaneSurfaceCard>
  );
}
