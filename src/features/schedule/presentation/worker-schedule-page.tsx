/*
 * Shows the bookable times of one day at a time and lets the technician change them before saving.
 * The loaded snapshot, the chosen date and an optional unsaved draft are combined into one
 * selection on each render, and the mode buttons, the count, the grid and the save button all read
 * from that. The all-day button and the grid change the draft, while the save button and the
 * template button send a day through the same save action. Once a save has ended the draft is
 * dropped, so the page falls back to the snapshot.
 */
import { useState } from 'react';
import type { WorkerScheduleDayDto, WorkerScheduleSnapshotDto } from '#api/worker-schedule-models.ts';
import { errorText } from '#core/errors/error-text.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvaneBottomButton } from '#shared/ui/bars/corvane-bottom-action-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { CorvaneEmpty } from '#shared/ui/states/corvane-empty.tsx';
import { LoadedPage } from '#shared/ui/states/loaded-page.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { saveScheduleDay, workerScheduleProvider } from '../application/worker-schedule.ts';
import {
  availableCount,
  followingWeek,
  type ScheduleDayDraft,
  type ScheduleSelectionMode,
  selectionOf,
  withAllToggled,
} from '../domain/schedule-day.ts';
import { ScheduleDateStrip } from './schedule-date-strip.tsx';
import { ScheduleLegend, ScheduleTimeGrid } from './schedule-time-grid.tsx';
import { openWeeklySchedule } from './weekly-schedule-page.tsx';
import styles from './worker-schedule-page.module.css';

const title = '排班管理';

/** Sets when customers can book, half an hour at a time, for each of the coming days. */
export const WorkerSchedulePage = () => (
  <LoadedPage title={title} from={workerScheduleProvider} failure="排班加载失败">
    {(schedule) =>
      schedule.days[0] ? (
        <Schedule schedule={schedule} firstDay={schedule.days[0]} />
      ) : (
        <CorvanePage appBar={<CorvaneAppBar title={title} />}>
          <CorvaneEmpty fullPage type="records" title="暂无可排班日期" />
        </CorvanePage>
      )
    }
  </LoadedPage>
);

interface ScheduleProps {
  schedule: WorkerScheduleSnapshotDto;
  /**
   * Passed apart from the snapshot because the caller has already checked that it exists, so there
   * is a day to fall back on without handling an empty list here.
   */
  firstDay: WorkerScheduleDayDto;
}

function Schedule({ schedule, firstDay }: ScheduleProps) {
  const providers = useProviders();
  const route = useRoute();
  // Only the date is kept, not the day object, so a newer snapshot brings its own version of the
  // same day. The first day counts for the first render alone; later snapshots don't move the
  // choice.
  const [date, setDate] = useState(firstDay.date);
  // Undefined means that nothing has been changed since the day was chosen or last saved.
  const [draft, setDraft] = useState<ScheduleDayDraft>();
  // A newer snapshot may no longer hold the chosen date. The first day then stands in, and the
  // strip marks it too, since it gets day.date and not the state.
  const day = schedule.days.find((candidate) => candidate.date === date) ?? firstDay;
  // Worked out anew on each render, with the time of that render, so it isn't kept in state where
  // it could differ from the day or the draft.
  const selection = selectionOf(day, draft, new Date());

  // Takes the day to save as an argument, because the template button saves something other than
  // the current selection.
  const saving = useAction(
    async (wanted: ScheduleDayDraft) => {
      try {
        await saveScheduleDay(providers, wanted);
        return { success: '排班已保存' };
      } finally {
        // Runs after a failure as well: the unsaved choice is given up and the page shows the day
        // as it was loaded. The error still goes on to the toast below.
        setDraft(undefined);
      }
    },
    (error) => CorvaneToast.error(errorText(error, '保存失败，请稍后重试', [])),
  );
  // Also when the page was left and opened again meanwhile.
  const isSaving = useValue(saveScheduleDay.lane()) !== undefined;
  // Gives a button no handler while a save runs, so no draft can be started that the end of that
  // save would throw away.
  const unlessSaving = (action: () => void) => (isSaving ? undefined : action);

  const editWeek = async () => {
    // The answer tells whether the template was saved. Leaving that page without saving keeps the
    // draft of this day.
    const isSaved = await openWeeklySchedule(route);
    if (isSaved) setDraft(undefined);
  };
  return (
    <CorvanePage
      appBar={
        <CorvaneAppBar
          title={title}
          actions={
            <CorvaneButton
              type="text"
              size="medium"
              label="每周模板"
              onPressed={unlessSaving(() => void editWeek())}
            />
          }
        />
      }
      bottomBar={
        <CorvaneBottomButton
          label="保存设置"
          loading={isSaving}
          onPressed={() => void saving.run(selection.draft)}
        />
      }
      className={styles.page}
    >
      <ScheduleDateStrip
        days={schedule.days}
        selected={day.date}
        onSelected={(chosen) => {
          setDate(chosen);
          // A draft belongs to one day, so it must not be carried over to the next one.
          setDraft(undefined);
        }}
      />
      <div className={styles.modes}>
        <ModeButton
          mode="allDay"
          label="全天接单"
          active={selection.mode}
          onPressed={unlessSaving(() => setDraft(withAllToggled(selection)))}
          testId="workerScheduleAllDayAction"
        />
        <ModeButton
          mode="weeklyTemplate"
          label="跟随模板"
          active={selection.mode}
          onPressed={unlessSaving(() => void saving.run(followingWeek(day.date)))}
          testId="workerScheduleFollowTemplateAction"
        />
        <ModeButton
          mode="custom"
          label="自定义"
          active={selection.mode}
          onPressed={unlessSaving(() => CorvaneToast.info('请直接选择下方时间段进行自定义'))}
          testId="workerScheduleCustomAction"
        />
      </div>
      <CorvaneText as="p" variant="secondary" className={styles.count}>
        已经选 {availableCount(selection)} 个接单时间段
      </CorvaneText>
      <CorvaneSurfaceCard padding={12} radius={16}>
        <ScheduleLegend />
        <ScheduleTimeGrid selection={selection} onChanged={isSaving ? undefined : setDraft} />
      </CorvaneSurfaceCard>
    </CorvanePage>
  );
}

interface ModeButtonProps {
  mode: ScheduleSelectionMode;
  label: string;
  /**
   * The mode in force for the whole row, not a flag: with "custom" here, the custom button is
   * filled and the other two are plain text.
   */
  active: ScheduleSelectionMode;
  onPressed: (() => void) | undefined;
  testId: string;
}

const ModeButton = ({ mode, label, active, onPressed, testId }: ModeButtonProps) => (
  <CorvaneButton
    type={mode === active ? 'filled' : 'text'}
    selected={mode === active}
    size="medium"
    label={label}
    onPressed={onPressed}
    testId={testId}
  />
);
