import { type ReactNode, useEffect, useState } from 'react';
import {
  type RegionHints,
  type RegionPickerState,
  regionPickerFactoryProvider,
} from '#core/regions/region-picker-view-model.ts';
import type { RegionOption } from '#core/regions/regions.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { identityOf, useValue } from '#runtime/providers/index.ts';
import { useStateOf } from '#runtime/state-holder.ts';
import { useOwn } from '#runtime/use-own.ts';
import { CorvaneButton } from '../buttons/corvane-button.tsx';
import { CorvaneCircularProgress } from '../states/corvane-circular-progress.tsx';
import { CorvaneEmptyImage } from '../states/corvane-empty.tsx';
import { CorvaneErrorImage } from '../states/corvane-error-state.tsx';
import { CorvaneText } from '../text/corvane-text.tsx';
import { CorvaneOptionWheel } from './corvane-option-wheel.tsx';
import { CorvanePickerSheet } from './corvane-picker-sheet.tsx';
import { PickerWheels } from './picker-wheels.tsx';
import styles from './region-sheet.module.css';

interface RegionSheetProps<S> {
  title: string;
  withDistricts?: boolean;
  opensOn: RegionHints | undefined;
  /** What is chosen; nothing while a column has nothing to choose from. */
  selectionOf: (state: RegionPickerState) => S | undefined;
}

/** Two or three wheels of regions. Each one loads what is to its right when it comes to rest. */
export function RegionSheet<S>({ title, withDistricts = false, opensOn, selectionOf }: RegionSheetProps<S>) {
  const route = useRoute<S>();
  const createPicker = useValue(regionPickerFactoryProvider);
  const picker = useOwn(() => createPicker({ withDistricts }));
  const state = useStateOf(picker);
  const [turned, setTurned] = useState<{ since: RegionPickerState; isElsewhere: boolean }>();

  const initialize = () => void picker.initialize(opensOn);
  // biome-ignore lint/correctness/useExhaustiveDependencies: it opens once, on what was chosen then
  useEffect(initialize, [picker]);

  const selection = selectionOf(state);
  // A wheel that is still turning shows another region than the one that would be taken.
  const isTurning = turned?.since === state && turned.isElsewhere;
  const confirm = () => {
    if (!state.isLoading && state.message === undefined && !isTurning) route.close(selection);
  };
  /** Called when a wheel shows another row than the one that is selected. */
  const turnedFrom = (selected: number) => (row: number) =>
    setTurned({ since: state, isElsewhere: row !== selected });

  const name = withDistricts ? 'region' : 'regionCity';
  return (
    <CorvanePickerSheet title={title} height={withDistricts ? 0.62 : 0.56}>
      <RegionsOrReason
        state={state}
        withDistricts={withDistricts}
        onRetry={() => (state.provinces.length === 0 ? initialize() : void picker.retrySelection())}
      >
        <PickerWheels gap={8}>
          <RegionWheel
            label="省"
            regions={state.provinces}
            selectedIndex={state.provinceIndex}
            onChanged={turnedFrom(state.provinceIndex)}
            onRested={(index) => void picker.selectProvince(index)}
            testId={`${name}ProvinceWheel`}
          />
          <RegionWheel
            label="市"
            regions={state.cities}
            selectedIndex={state.cityIndex}
            onChanged={turnedFrom(state.cityIndex)}
            onRested={(index) => void picker.selectCity(index)}
            enabled={!state.isSwitchingProvince}
            testId={`${name}CityWheel`}
          />
          {withDistricts && (
            <RegionWheel
              label="区"
              regions={state.districts}
              selectedIndex={state.districtIndex}
              onChanged={(index) => picker.selectDistrict(index)}
              enabled={!state.isLoading}
              testId="regionDistrictWheel"
            />
          )}
        </PickerWheels>
      </RegionsOrReason>
      <CorvaneButton
        size="large"
        label="确认"
        onPressed={selection && confirm}
        testId={`${name}PickerConfirm`}
      />
    </CorvanePickerSheet>
  );
}

interface RegionWheelProps {
  label: string;
  regions: readonly RegionOption[];
  selectedIndex: number;
  onChanged: (index: number) => void;
  onRested?: (index: number) => void;
  enabled?: boolean;
  testId: string;
}

function RegionWheel({ regions, ...wheel }: RegionWheelProps) {
  return (
    <CorvaneOptionWheel
      {...wheel}
      // Other regions are another wheel: it starts where it should, whatever the one before was doing.
      key={identityOf(regions)}
      itemCount={regions.length}
      labelOf={(index) => regions[index]?.name ?? ''}
    />
  );
}

interface RegionsOrReasonProps {
  state: RegionPickerState;
  withDistricts: boolean;
  onRetry: () => void;
  /** The wheels. */
  children: ReactNode;
}

/** The wheels, or why there are none. */
function RegionsOrReason({ state, withDistricts, onRetry, children }: RegionsOrReasonProps) {
  const { provinces, cities, districts, isLoading, hasFailed, message } = state;
  if (isLoading && provinces.length === 0) {
    return (
      <Reason>
        <CorvaneCircularProgress />
      </Reason>
    );
  }
  if (hasFailed || (message !== undefined && provinces.length === 0)) {
    const size = withDistricts ? { width: 100, height: 80 } : { width: 120, height: 96 };
    return (
      <Reason>
        {hasFailed ? <CorvaneErrorImage {...size} /> : <CorvaneEmptyImage type="address" {...size} />}
        <CorvaneText as="p">{message}</CorvaneText>
        <CorvaneButton type="outlined" label="重新加载" onPressed={onRetry} />
      </Reason>
    );
  }
  if (withDistricts && !isLoading && [provinces, cities, districts].some((regions) => regions.length === 0)) {
    return (
      <Reason>
        <CorvaneEmptyImage type="address" />
        <CorvaneText as="p">暂无可选地区</CorvaneText>
      </Reason>
    );
  }
  return children;
}

function Reason({ children }: { children: ReactNode }) {
  return (
    <div className={styles.room}>
      <div className={styles.reason}>{children}</div>
    </div>
  );
}
