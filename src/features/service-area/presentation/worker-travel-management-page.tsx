import { useValue } from '#runtime/providers/index.ts';
import { useLoadedAnew } from '#shared/application/touched.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { Loaded } from '#shared/ui/states/loaded.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { saveTravelPolicy, workerCommercialPolicyProvider } from '../application/commercial-policy.ts';
import { saveServiceArea, workerServiceAreaProvider } from '../application/service-area.ts';
import { ServiceLocationCard } from './service-location-card.tsx';
import { TravelPolicyCard } from './travel-policy-card.tsx';
import { useInstantSaving } from './use-instant-saving.tsx';
import styles from './worker-travel-management-page.module.css';

/** From where, how far and how the technician travels. Every change is saved at once. */
export function WorkerTravelManagementPage() {
  useLoadedAnew(workerServiceAreaProvider);
  useLoadedAnew(workerCommercialPolicyProvider);
  const saving = useInstantSaving();
  const areaChange = useValue(saveServiceArea.lane());
  const policyChange = useValue(saveTravelPolicy.lane());
  const loadedPolicy = useValue(workerCommercialPolicyProvider, ({ value }) => value);
  return (
    <CorvanePage appBar={<CorvaneAppBar title="接单位置" />} className={styles.page}>
      {saving.notice}
      <div className={styles.sections} inert={saving.isBusy} aria-busy={saving.isBusy}>
        <Loaded from={workerServiceAreaProvider} failure="服务范围加载失败">
          {(loadedArea) => {
            const area = areaChange?.over(loadedArea) ?? loadedArea;
            return (
              <>
                <ServiceLocationCard area={area} policy={loadedPolicy} saving={saving} />
                <Loaded from={workerCommercialPolicyProvider} failure="出行设置加载失败">
                  {(policy) => (
                    <>
                      <TravelPolicyCard
                        area={area}
                        policy={policyChange?.over(policy) ?? policy}
                        saving={saving}
                      />
                      <TravelTips />
                    </>
                  )}
                </Loaded>
              </>
            );
          }}
        </Loaded>
      </div>
    </CorvanePage>
  );
}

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
