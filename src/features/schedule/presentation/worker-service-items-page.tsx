/*
 * Lists the services on offer and lets the technician mark which ones they provide. Toggles are
 * gathered as touched entries on top of the loaded items, and saving sends just those entries.
 * They are forgotten after a successful save or reload, so a failure of either leaves the choices
 * on the screen. Saving and loading both lock the cards.
 */
import type { WorkerServiceItemOptionDto } from '#api/worker-schedule-models.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { useTouched } from '#shared/application/touched.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvaneBottomButton } from '#shared/ui/bars/corvane-bottom-action-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { CorvaneRefresh } from '#shared/ui/lists/corvane-refresh.tsx';
import { CorvaneEmpty } from '#shared/ui/states/corvane-empty.tsx';
import { LoadedPage } from '#shared/ui/states/loaded-page.tsx';
import { CorvaneSectionTitle } from '#shared/ui/surfaces/corvane-section-heading.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { failureToast } from '#shared/ui/toast/failure-toast.ts';
import {
  offeredIn,
  saveServiceItems,
  workerServiceItemsProvider,
} from '../application/worker-service-items.ts';
import { ServiceOptionCard } from './service-option-card.tsx';
import styles from './worker-service-items-page.module.css';

const title = '服务项目';

/** Chooses what customers can book the technician for. */
export const WorkerServiceItemsPage = () => (
  <LoadedPage title={title} from={workerServiceItemsProvider} failure="服务项目加载失败">
    {(items) => <ServiceItems items={items} />}
  </LoadedPage>
);

function ServiceItems({ items }: { items: readonly WorkerServiceItemOptionDto[] }) {
  const providers = useProviders();
  // Keyed by item id. An id without an entry counts as not offered, so its first toggle records
  // true. With three items of which one is marked, the heading reads 1 / 3.
  const { content: offered, touched, touch, forget } = useTouched(offeredIn(items));
  const isLoading = useValue(workerServiceItemsProvider, ({ loading }) => loading);
  const saving = useAction(
    async () => {
      // Must come before forgetting: if it rejects, the next line isn't reached and the technician
      // can press save again with the same choices.
      await saveServiceItems(providers, touched);
      forget(touched);
      return { success: '服务项目已保存' };
    },
    failureToast('保存失败，请稍后重试', []),
  );
  // Also when the page was left and opened again meanwhile.
  const isSaving = useValue(saveServiceItems.lane()) !== undefined;
  // Cards lose their handler during a reload too, because a toggle made then would not be among
  // the entries that the reload forgets at its end.
  const isBusy = isSaving || isLoading;
  const reload = async () => {
    // A reload during a save could bring back the old items and forget choices that are still on
    // their way.
    if (isSaving) return;
    // Waits for the new items first, so a failed reload doesn't cost the technician their unsaved
    // choices.
    await providers.refresh(workerServiceItemsProvider);
    forget(touched);
  };
  return (
    <CorvanePage
      appBar={<CorvaneAppBar title={title} />}
      bottomBar={
        <CorvaneBottomButton
          label="保存服务项目"
          loading={isBusy}
          onPressed={items.length > 0 ? () => void saving.run() : undefined}
        />
      }
      scrollsInside
    >
      <CorvaneRefresh onRefresh={reload} className={styles.list}>
        <CorvaneSurfaceCard padding={16} radius={16}>
          <div className={styles.heading}>
            <CorvaneSectionTitle title="选择你擅长的服务" />
            <CorvaneText variant="secondary">{`已选 ${items.filter(({ id }) => offered[id]).length} / ${items.length}`}</CorvaneText>
          </div>
          <CorvaneText as="p" variant="secondary">
            项目时长和价格由平台统一设置，可选择多项服务。
          </CorvaneText>
        </CorvaneSurfaceCard>
        {items.length === 0 && <CorvaneEmpty type="content" title="暂无可选服务" />}
        {items.map((item) => (
          <ServiceOptionCard
            key={item.id}
            item={item}
            isOffered={offered[item.id] ?? false}
            onToggled={isBusy ? undefined : () => touch({ [item.id]: !offered[item.id] })}
          />
        ))}
      </CorvaneRefresh>
    </CorvanePage>
  );
}
