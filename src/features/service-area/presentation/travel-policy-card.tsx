/*
 * Shows a card in which the technician ticks travel modes, switches free travel on or off and
 * picks how far it reaches. Each handler builds just the fields that were touched and gives them
 * to `save`, which either clears an old failure notice or starts a save through the `saving`
 * object from the page. The modes, the switch and the distance in use are read from the `policy`
 * prop, so a change shows only once that prop carries it. The one thing kept here is the free
 * distance to go back to.
 */
import { useState } from 'react';
import type { TravelPolicy } from '#api/worker-commercial-policy-api.ts';
import type { WorkerCommercialPolicyModel } from '#api/worker-commercial-policy-models.ts';
import type { WorkerServiceAreaModel } from '#api/worker-service-area-models.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders } from '#runtime/providers/index.ts';
import { isSaved } from '#shared/application/touched.ts';
import { CorvaneCell } from '#shared/ui/cells/corvane-cell.tsx';
import { CorvaneCellTrailing } from '#shared/ui/cells/corvane-cell-trailing.tsx';
import { CorvaneCheckbox } from '#shared/ui/forms/corvane-checkbox.tsx';
import { CorvaneSwitch } from '#shared/ui/forms/corvane-switch.tsx';
import { CorvaneLocationSettingsCard } from '#shared/ui/location/corvane-location-panels.tsx';
import { CorvaneDividedRows } from '#shared/ui/surfaces/corvane-divided-rows.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { saveTravelPolicy } from '../application/commercial-policy.ts';
import {
  freeTravelKilometers,
  freeTravelOptions,
  nearestTo,
  type TravelMode,
  withTravelMode,
} from '../domain/travel-rules.ts';
import { CorvaneLocationSectionHeading } from './corvane-location-section-heading.tsx';
import { pickKilometers } from './pick-kilometers.ts';
import type { InstantSaving } from './use-instant-saving.tsx';
import styles from './worker-travel-management-page.module.css';

/**
 * The rows appear in the order of these keys. As a `Record` over `TravelMode`, the table doesn't
 * compile if a mode has no name.
 */
const modeNames: Readonly<Record<TravelMode, string>> = { TAXI: '出租车', TRANSIT: '公交 / 地铁' };
const noFreeDistance = '请先增大服务半径，再设置免费公里数';

interface TravelPolicyCardProps {
  area: WorkerServiceAreaModel;
  policy: WorkerCommercialPolicyModel;
  saving: InstantSaving;
  isLocked: boolean;
}

/** How the technician travels, and up to where customers pay nothing for it. */
export function TravelPolicyCard({ area, policy, saving, isLocked }: TravelPolicyCardProps) {
  const providers = useProviders();
  const route = useRoute();
  const { supportedTravelModes: modes, freeTravelEnabled, freeTravelDistanceMeters } = policy;
  /** Where free travel goes on when it is switched on again. */
  const [lastFreeMeters, setLastFreeMeters] = useState(freeTravelDistanceMeters);
  // While free travel is off, the distance comes from the local state, so that `setFree` can start
  // from it later. Distances are stored in metres, but shown and picked in kilometres.
  const free = freeTravelKilometers(freeTravelEnabled ? freeTravelDistanceMeters : lastFreeMeters, area);
  // Both coordinates are compared with `undefined`, as 0 is a valid latitude and longitude and
  // must not lock the card.
  const isEditable = !isLocked && area.latitude !== undefined && area.longitude !== undefined;

  // If the policy already has the touched values, no request is sent and only the notice of an
  // earlier failure goes away.
  const save = (touched: Partial<TravelPolicy>) => {
    if (isSaved(policy, touched)) saving.forgetFailure();
    else saving.save(() => saveTravelPolicy(providers, touched));
  };
  // Without a result from `withTravelMode` nothing is saved. The box stays ticked, since its value
  // comes from `modes`.
  const setMode = (mode: TravelMode, isOn: boolean) => {
    const supportedTravelModes = withTravelMode(modes, mode, isOn);
    if (supportedTravelModes) save({ supportedTravelModes });
    else CorvaneToast.info('请至少保留一种出行方式');
  };
  // Switching off remembers the shown distance, 5 km as 5000, and sends only the flag. Switching
  // on sends the flag together with a distance, because the remembered one may no longer be among
  // the options: if 3 is the nearest, 3000 is saved.
  const setFree = (isOn: boolean) => {
    const nearest = nearestTo(free, freeTravelOptions(policy, area));
    if (!isOn) {
      setLastFreeMeters(free * 1000);
      save({ freeTravelEnabled: false });
    } else if (nearest === undefined) CorvaneToast.info(noFreeDistance);
    else save({ freeTravelEnabled: true, freeTravelDistanceMeters: nearest * 1000 });
  };
  // The options are worked out on each tap from the current policy and area. With none of them the
  // picker isn't opened at all.
  const chooseFree = async () => {
    const options = freeTravelOptions(policy, area);
    if (options.length === 0) {
      CorvaneToast.info(noFreeDistance);
      return;
    }
    // `undefined` means that nothing was chosen, and nothing is saved. The explicit comparison
    // lets a choice of 0 through; a choice of 4 is saved as 4000.
    const chosen = await pickKilometers(route, '选择免费公里数', options, free);
    if (chosen !== undefined) save({ freeTravelDistanceMeters: chosen * 1000 });
  };
  return (
    <CorvaneLocationSettingsCard>
      <CorvaneLocationSectionHeading title="出行方式" icon="car" />
      <CorvaneDividedRows indent={0} endIndent={0}>
        {(Object.keys(modeNames) as TravelMode[]).map((mode) => (
          // biome-ignore lint/a11y/noLabelWithoutControl: the checkbox is among the children
          <label key={mode} className={styles.mode}>
            <span>{modeNames[mode]}</span>
            <CorvaneCheckbox
              value={modes.includes(mode)}
              onChanged={isEditable ? (isOn) => setMode(mode, isOn) : undefined}
              semanticLabel={modeNames[mode]}
              testId={`workerTravelMode${mode}`}
            />
          </label>
        ))}
        <div data-testid="workerFreeTravelCard">
          <CorvaneSwitch
            title="支持免费出行"
            subtitle="免费公里数内，不收取出行费用"
            value={freeTravelEnabled}
            onChanged={isEditable ? setFree : undefined}
            contentPadding="8px 0 0"
          />
          {freeTravelEnabled && (
            <>
              <CorvaneCell
                title="免费公里数"
                trailing={<CorvaneCellTrailing value={`${free} 公里`} showArrow={isEditable} />}
                onTap={isEditable ? () => void chooseFree() : undefined}
                className={styles.cell}
                testId="workerFreeTravelDistancePicker"
              />
              <CorvaneText as="p" variant="secondary">
                超出免费公里数后，公交 / 地铁收固定单程车费；出租车按平台阶梯规则计算往返车费。
              </CorvaneText>
            </>
          )}
        </div>
      </CorvaneDividedRows>
    </CorvaneLocationSettingsCard>
  );
}
