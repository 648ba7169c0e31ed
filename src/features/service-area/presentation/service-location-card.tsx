/*
 * Shows the technician's starting place and service radius and saves a change to either as soon as
 * it is picked. Both pickers end in one save function, which refuses incomplete places, skips
 * values that are already stored and sends the rest. The card holds no state of its own: it draws
 * the area it is given and leaves progress and failures to the saving object of its parent.
 */
import type { WorkerCommercialPolicyModel } from '#api/worker-commercial-policy-models.ts';
import type { ServiceAreaDraft } from '#api/worker-service-area-api.ts';
import type { WorkerServiceAreaModel } from '#api/worker-service-area-models.ts';
import { type DeviceLocationObservation, regionsOf } from '#core/location/device-location-observation.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders } from '#runtime/providers/index.ts';
import { isSaved } from '#shared/application/touched.ts';
import { pickLocation } from '#shared/presentation/routes.ts';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { CorvaneCell } from '#shared/ui/cells/corvane-cell.tsx';
import { CorvaneCellTrailing } from '#shared/ui/cells/corvane-cell-trailing.tsx';
import {
  CorvaneLocationPanel,
  CorvaneLocationSettingsCard,
} from '#shared/ui/location/corvane-location-panels.tsx';
import { CorvaneDisclosureArrow } from '#shared/ui/surfaces/corvane-disclosure-arrow.tsx';
import { CorvaneInsetDivider } from '#shared/ui/surfaces/corvane-divider.tsx';
import { CorvaneFacts } from '#shared/ui/text/corvane-facts.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { saveServiceArea } from '../application/service-area.ts';
import {
  areaPlaceOf,
  incompletePlace,
  serviceRadiusKilometers,
  serviceRadiusOptions,
} from '../domain/travel-rules.ts';
import { CorvaneLocationSectionHeading } from './corvane-location-section-heading.tsx';
import { pickKilometers } from './pick-kilometers.ts';
import type { InstantSaving } from './use-instant-saving.tsx';
import styles from './worker-travel-management-page.module.css';

interface ServiceLocationCardProps {
  area: WorkerServiceAreaModel;
  /** What radius can be chosen is missing until it has loaded. */
  policy: WorkerCommercialPolicyModel | undefined;
  saving: InstantSaving;
  /**
   * Turns off both pickers while the area is still shown.
   */
  isLocked: boolean;
}

/** The place from which the technician sets out, and how far they go. */
export function ServiceLocationCard({ area, policy, saving, isLocked }: ServiceLocationCardProps) {
  const providers = useProviders();
  const route = useRoute();
  const { latitude, longitude, locationName, serviceRegion } = area;
  // Compared with undefined because 0 is a valid coordinate.
  const isLocated = latitude !== undefined && longitude !== undefined;
  const radius = serviceRadiusKilometers(area);
  // The radius needs a place first, since an area without coordinates can't be saved. The place
  // picker depends on the lock alone, or a first place could not be chosen.
  const isEditable = isLocated && !isLocked;

  // Takes just the changed fields, or undefined for a picked point about which nothing is known.
  const save = (touched: Partial<ServiceAreaDraft> | undefined) => {
    // A radius change carries no name, so the stored one is checked instead; an area without a
    // name therefore refuses a new radius too. A name of spaces counts as missing.
    if (!touched || !(touched.locationName ?? locationName)?.trim()) saving.refuse(incompletePlace);
    else if (isSaved(area, touched)) saving.forgetFailure();
    else saving.save(() => saveServiceArea(providers, touched));
  };
  const choosePlace = async () => {
    const picked = await pickLocation(route, {
      layout: 'worker',
      title: '选择接单位置',
      searchHint: '搜索地点，或从附近地点中选择',
      initial: observationOf(area),
    });
    // Closing the picker changes nothing. A point without a known place becomes undefined here and
    // is refused by save.
    if (picked) save(areaPlaceOf(picked));
  };
  // Gets the policy as an argument because its row is drawn only once the policy has loaded.
  const chooseRadius = async ({ distanceOptionsKilometers }: WorkerCommercialPolicyModel) => {
    const options = serviceRadiusOptions({ distanceOptionsKilometers }, area);
    // Happens when no distance of the policy lies between the area's minimum and maximum; an empty
    // picker would leave nothing to choose.
    if (options.length === 0) {
      CorvaneToast.info('当前服务范围没有可选档位，请联系客服');
      return;
    }
    // The current radius needn't be among the options, so the nearest is marked: with 7 kilometres
    // and options of 5 and 10 that is 5.
    const chosen = await pickKilometers(route, '选择服务半径', options, radius);
    // Back to metres, as the area stores them: 5 becomes 5000. Undefined means that the sheet was
    // closed.
    if (chosen !== undefined) save({ radiusMeters: chosen * 1000 });
  };
  return (
    <CorvaneLocationSettingsCard>
      <div className={styles.location}>
        <CorvaneLocationSectionHeading title="我的接单位置" />
        <CorvaneLocationPanel>
          <CorvanePressable
            className={styles.panel}
            onPressed={isLocked ? undefined : () => void choosePlace()}
            testId={isLocated ? 'workerServiceAreaMapPicker' : 'workerServiceAreaSelectLocation'}
          >
            <span className={styles.place}>
              <CorvaneText as="div" className={styles.placeName}>
                {isLocated ? locationName || '接单位置已设置' : '选择接单位置'}
              </CorvaneText>
              <CorvaneText as="div" variant="secondary">
                <CorvaneFacts
                  text={
                    isLocated
                      ? regionsOf(serviceRegion).join(' · ') || '请选择地点并补全所在地区'
                      : '选择常驻的小区、写字楼或商场'
                  }
                />
              </CorvaneText>
            </span>
            <CorvaneDisclosureArrow color={isLocked ? 'textSecondary' : 'textPrimary'} />
          </CorvanePressable>
        </CorvaneLocationPanel>
      </div>
      {policy && (
        <>
          <CorvaneInsetDivider verticalPadding={12} />
          <CorvaneCell
            title="服务半径"
            trailing={<CorvaneCellTrailing value={`${radius} 公里`} showArrow={isEditable} />}
            onTap={isEditable ? () => void chooseRadius(policy) : undefined}
            minHeight={40}
            className={styles.cell}
            testId="workerServiceRadiusPicker"
          />
        </>
      )}
    </CorvaneLocationSettingsCard>
  );
}

/** The saved place as the picker takes it. */
function observationOf(area: WorkerServiceAreaModel): DeviceLocationObservation | undefined {
  const { latitude, longitude, locationName, serviceRegion } = area;
  // Without coordinates the picker gets no starting point.
  if (latitude === undefined || longitude === undefined) return undefined;
  // The area holds neither accuracy nor time of measurement, so 0 and the present moment fill the
  // required fields. Without a name the place is left out altogether, and the region with it.
  return {
    location: { latitude, longitude },
    accuracyMeters: 0,
    locationAcquiredAt: new Date(),
    ...(locationName && { place: { ...serviceRegion, poiName: locationName } }),
  };
}
