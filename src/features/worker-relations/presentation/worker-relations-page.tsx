/*
 * Shows the followed or viewed technicians as a list whose rows can be opened or swiped away. The
 * kind runs through the whole page: it picks the wording from texts, the list provider, the day
 * headings and the removal. Nothing is listed until a home location is set. Removing a row and
 * clearing the history both ask first, then wait for the backend; the row or the list goes through
 * the shared provider, not through state kept here.
 */
import { useMemo, useState } from 'react';
import type { CustomerWorkerModel } from '#api/customer-workers-models.ts';
import { homeServiceLocationProvider } from '#features/service-location/providers.ts';
import { openWorkerDetail } from '#features/workers/routes.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { todayProvider } from '#shared/application/today.ts';
import { dayOf, pastDayText } from '#shared/format/dates.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { showCorvaneConfirmDialog } from '#shared/ui/dialogs/show-corvane-confirm-dialog.tsx';
import { LoadedList } from '#shared/ui/lists/loaded-list.tsx';
import { type WithDayHeading, withDayHeadings } from '#shared/ui/lists/with-day-headings.ts';
import { CorvaneEmpty } from '#shared/ui/states/corvane-empty.tsx';
import { CorvaneSwipeActionCell } from '#shared/ui/swipe/corvane-swipe-action-cell.tsx';
import { CorvaneSwipeActionGroup } from '#shared/ui/swipe/corvane-swipe-action-group.tsx';
import { requestToast } from '#shared/ui/toast/failure-toast.ts';
import {
  forgetViews,
  unfollow,
  type WorkerRelationEntry,
  type WorkerRelationKind,
  workerRelationsProvider,
} from '../application/worker-relations.ts';
import { WorkerRelationCard } from './worker-relation-card.tsx';
import styles from './worker-relations-page.module.css';

/**
 * Both kinds carry the same keys, so components can index by kind without branching. For a
 * removal, end labels the swipe action, confirm heads the dialog and ended is the toast
 * afterwards.
 */
const texts = {
  following: {
    title: '关注的技师',
    failure: '关注列表加载失败',
    empty: { type: 'favorites', title: '暂无关注技师' },
    end: '取消关注',
    icon: 'unfollow',
    question: (name: string) => `取消关注“${name}”？`,
    consequence: '取消后仍可通过首页重新找到并关注该技师。',
    confirm: '取消关注',
    ended: '已取消关注',
  },
  history: {
    title: '浏览记录',
    failure: '浏览记录加载失败',
    empty: { type: 'history', title: '暂无浏览记录' },
    end: '删除',
    icon: 'delete',
    question: (name: string) => `删除“${name}”的浏览记录？`,
    consequence: '删除后不会影响预约和关注状态。',
    confirm: '删除记录',
    ended: '浏览记录已删除',
  },
} as const;

const showFailure = requestToast('加载失败，请稍后重试');

/** The technicians whom the customer follows, or has looked at. */
export function WorkerRelationsPage({ kind }: { kind: WorkerRelationKind }) {
  // Only whether there is a place matters here; the list's controller watches the place itself and
  // starts over when its key changes.
  const hasPlace = useValue(homeServiceLocationProvider, (location) => location !== undefined);
  const { title } = texts[kind];
  return (
    <CorvanePage
      scrollsInside
      appBar={
        <CorvaneAppBar title={title} actions={kind === 'history' && hasPlace && <ClearHistoryButton />} />
      }
    >
      {hasPlace ? <Relations kind={kind} /> : <CorvaneEmpty fullPage type="address" title="请选择位置" />}
    </CorvanePage>
  );
}

function ClearHistoryButton() {
  const providers = useProviders();
  const route = useRoute();
  const history = workerRelationsProvider('history');
  // False for a history that hasn't loaded as well as for an empty one, so the button appears only
  // when there is something to clear.
  const hasEntries = useValue(history, ({ value }) => Boolean(value?.items.length));
  const clear = useAction(async () => {
    const confirmed = await showCorvaneConfirmDialog(route, '全部清空', '清空全部浏览记录？', {
      message: '清空后无法恢复，不会影响已经关注的技师。',
      destructive: true,
    });
    // Returning without a success text ends the action silently when the customer backs out.
    if (!confirmed) return;
    // Undefined stands for the whole history. Once done, the command empties the list, which makes
    // hasEntries false and takes this button away.
    await forgetViews(providers, undefined);
    return { success: '浏览记录已清空' };
  }, showFailure);
  // Has to come after the hooks above, because React needs them to run in the same order on each
  // render.
  if (!hasEntries) return null;
  return (
    <CorvaneButton
      type="text"
      label={clear.isBusy ? '清空中…' : '清空'}
      onPressed={clear.isBusy ? undefined : () => void clear.run()}
    />
  );
}

function Relations({ kind }: { kind: WorkerRelationKind }) {
  const today = useValue(todayProvider);
  // withDaysBefore makes a new function at each call; the memo keeps one until the day provider
  // changes, so the list isn't handed a new rowsOf on every render.
  const withDays = useMemo(() => withDaysBefore(dayOf(today)), [today]);
  const { failure, empty } = texts[kind];
  // The outer arrow is the state's initialiser and runs once; the inner one is the row builder,
  // which thus keeps its identity across renders. It also keeps the kind of the first render, so a
  // different kind needs a freshly mounted component. Following passes no rowsOf, so its entries
  // have no dayHeading and the heading is skipped.
  const [relationRow] = useState(() => (entry: WithDayHeading<WorkerRelationEntry>) => (
    <>
      {entry.dayHeading && <h2 className={styles.day}>{entry.dayHeading}</h2>}
      <Relation kind={kind} entry={entry} />
    </>
  ));
  return (
    <CorvaneSwipeActionGroup>
      <LoadedList
        from={workerRelationsProvider(kind)}
        failure={failure}
        rowsOf={kind === 'history' ? withDays : undefined}
        itemBuilder={relationRow}
        gap={12}
        rowHeight={124}
        padding="12px max(16px, 50% - 320px) calc(24px + var(--safe-bottom))"
        empty={<CorvaneEmpty {...empty} fullPage />}
      />
    </CorvaneSwipeActionGroup>
  );
}

/**
 * Takes the day first and the entries later, so that the list can call the result with entries
 * alone. Headings are worded relative to that day.
 */
const withDaysBefore = (today: Date) => (entries: readonly WorkerRelationEntry[]) =>
  withDayHeadings(entries, ({ occurredAt }) => pastDayText(occurredAt, today));
function Relation({ kind, entry }: { kind: WorkerRelationKind; entry: WorkerRelationEntry }) {
  const providers = useProviders();
  const route = useRoute();
  const relations = workerRelationsProvider(kind);
  const { end, icon, question, consequence, confirm, ended } = texts[kind];
  const { worker } = entry;

  // The list is invalidated only after the await; doing it before would load it again without what
  // happened on the detail page.
  const open = async ({ workerNo }: CustomerWorkerModel) => {
    await openWorkerDetail(route, workerNo, { worker });
    // The customer may have followed or unfollowed there, and has looked at somebody.
    providers.invalidate(relations);
  };
  // Success needs no update of the list here: both removals take the row out themselves once the
  // backend has agreed. A failure leaves the row and shows the toast.
  const remove = useAction(async () => {
    const confirmed = await showCorvaneConfirmDialog(route, confirm, question(worker.displayName), {
      message: consequence,
      destructive: true,
    });
    if (!confirmed) return;
    // unfollow needs the whole worker for its accountId, while the history is keyed by workerNo
    // alone. Passing undefined here would clear the entire history.
    await (kind === 'following' ? unfollow(providers, worker) : forgetViews(providers, worker.workerNo));
    return { success: ended };
  }, showFailure);

  // While a removal runs, both the swipe action and the tap are off, so the row can't be removed
  // twice or opened on its way out.
  return (
    <CorvaneSwipeActionCell
      cellId={worker.workerNo}
      actionLabel={end}
      semanticLabel={`${end}：${worker.displayName}`}
      actionIcon={icon}
      onAction={remove.isBusy ? undefined : () => void remove.run()}
      borderRadius="var(--card-radius)"
      testId={`${kind}_${worker.workerNo}`}
    >
      <WorkerRelationCard
        kind={kind}
        entry={entry}
        onTap={remove.isBusy ? undefined : () => void open(worker)}
      />
    </CorvaneSwipeActionCell>
  );
}
