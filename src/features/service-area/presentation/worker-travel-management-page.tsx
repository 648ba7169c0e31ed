/*
 * Loads the service area and the travel policy and lays out the cards that change them. Each
 * loaded value goes through `usePending` with the lane of its own save before the cards get it.
 * Both cards share one `useInstantSaving`, so its busy state and its single notice cover a change
 * from either of them. The area comes first: without it no card is shown, while a missing policy
 * holds back only the travel card and the tips.
 */
import { usePending, useValue } from '#runtime/providers/index.ts';
import { useLoadedAnew } from '#shared/application/touched.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { saveTravelPolicy, workerCommercialPolicyProvider } from '../application/commercial-policy.ts';
import { saveServiceArea, workerServiceAreaProvider } from '../application/service-area.ts';
import { LoadingSection } from './loading-section.tsx';
import { ServiceLocationCard } from './service-location-card.tsx';
import { TravelPolicyCard } from './travel-policy-card.tsx';
import { useInstantSaving } from './use-instant-saving.tsx';
import styles from './worker-travel-management-page.module.css';

/** From where, how far and how the technician travels. Every change is saved at once. */
export function WorkerTravelManagementPage() {
  useLoadedAnew(workerServiceAreaProvider);
  const saving = useInstantSaving();
  const loadedArea = useValue(workerServiceAreaProvider);
  const loadedPolicy = useValue(workerCommercialPolicyProvider);
  const area = usePending(saveServiceArea.lane(), loadedArea.value);
  const policy = usePending(saveTravelPolicy.lane(), loadedPolicy.value);

  // A running save or load makes the sections inert, so no second change can be started from the
  // cards before the first is settled.
  const isBusy = saving.isBusy || loadedArea.loading || loadedPolicy.loading;
  // What can't be loaded again may have been changed on another phone.
  const isLocked = loadedArea.hasError || loadedPolicy.hasError;
  // A failed refresh can leave an old value in place. Then the cards stay visible but locked, with
  // the section for loading again above them. If the policy has never arrived, its section stands
  // below the location card instead.
  return (
    <CorvanePage appBar={<CorvaneAppBar title="接单位置" />} className={styles.page}>
      {(!area || loadedArea.hasError) && (
        <LoadingSection from={workerServiceAreaProvider} progress="正在加载服务范围" />
      )}
      {policy && loadedPolicy.hasError && (
        <LoadingSection
          from={workerCommercialPolicyProvider}
          progress="正在加载出行设置"
          failure="出行设置刷新失败，请重试"
        />
      )}
      {saving.notice}
      {area && (
        <div className={styles.sections} inert={isBusy} aria-busy={isBusy}>
          <ServiceLocationCard area={area} policy={policy} saving={saving} isLocked={isLocked} />
          {policy && (
            <>
              <TravelPolicyCard area={area} policy={policy} saving={saving} isLocked={isLocked} />
              <TravelTips />
            </>
          )}
        </div>
      )}
      {area && !policy && (
        <LoadingSection
          from={workerCommercialPolicyProvider}
          progress="正在加载出行设置"
          failure="出行设置加载失败，请稍后重试"
        />
      )}
    </CorvanePage>
  );
}

/**
 * Fixed text without state, rendered together with the travel card.
 */
const TravelTips = () => (
  <div className={styles.tips}>
    <CorvaneText as="h2" variant="itemTitle" className={styles.tipsTitle}>
      <CorvaneIcon icon="info" size={18} />
      温馨提示
    </CorvaneText>
    <ol className={styles.tipsList}>
      <li>建议以常驻地点为中心，方便附近用户找到您</li>
      <li>请按实际可上门距离设置服务半径</li>
      <li>您可以随时修改接单位置和服务范围</li>
    </ol>
  </div>
);
