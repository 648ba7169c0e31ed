/*
 * Shows the places around an anchor point in one of two layouts and closes the route with the one
 * that was picked. A single view model holds the anchor, the places, the selection and the loading
 * and error states; the layouts, the list and the confirm button all subscribe to it and send taps
 * back to it. The customer layout searches in place, while the worker layout opens a separate
 * search page and feeds its result to the view model. Confirming is possible once a place is
 * selected and neither locating nor loading is under way.
 */
import { clsx } from 'clsx';
import { type ReactNode, useEffect, useState } from 'react';
import { addressLookupServiceProvider } from '#core/location/address-lookup-service.ts';
import {
  type DeviceLocationObservation,
  displayNameOf,
  regionsOf,
} from '#core/location/device-location-observation.ts';
import { deviceLocationServiceProvider } from '#core/location/device-location-service.ts';
import { DistanceCalculator } from '#core/location/distance-calculator.ts';
import { NearbyPlacePickerViewModel } from '#core/location/nearby-place-picker-view-model.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders } from '#runtime/providers/index.ts';
import { putKeyboardAway } from '#runtime/put-keyboard-away.ts';
import { useStateOf } from '#runtime/state-holder.ts';
import { useOwn } from '#runtime/use-own.ts';
import { CorvaneAppBarSearchEntry } from '#shared/ui/bars/corvane-app-bar-search-field.tsx';
import { CorvaneBottomActionBar } from '#shared/ui/bars/corvane-bottom-action-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneAddressLocationCard } from '#shared/ui/location/corvane-address-location-card.tsx';
import { CorvaneEmpty } from '#shared/ui/states/corvane-empty.tsx';
import { CorvaneErrorState } from '#shared/ui/states/corvane-error-state.tsx';
import { CorvaneProgress } from '#shared/ui/states/corvane-progress.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import styles from './location-picker-page.module.css';
import { PlaceChoice, PlaceChoices } from './place-choice.tsx';
import { PlaceSearchField } from './place-search-field.tsx';
import { type LocationPickerOptions, searchAddress } from './routes.ts';
import { SearchAppBar } from './search-app-bar.tsx';

/** Lets a person pick one of the places near a point, and closes with it. */
export function LocationPickerPage({ layout, initial, ...texts }: LocationPickerOptions) {
  const providers = useProviders();
  // Both layouts and their parts work on this one instance, so a selection made in the list shows
  // up in the bottom bar without being passed through props.
  const picker = useOwn(
    () =>
      new NearbyPlacePickerViewModel(
        providers.read(addressLookupServiceProvider),
        providers.read(deviceLocationServiceProvider),
        { anchor: initial, workerMode: layout === 'worker' },
      ),
  );
  // `void` drops what `start` returns, since an effect may return nothing but a cleanup function.
  useEffect(() => void picker.start(), [picker]);
  return layout === 'worker' ? (
    <WorkerPicker picker={picker} {...texts} />
  ) : (
    <CustomerPicker picker={picker} {...texts} />
  );
}

interface PickerProps {
  picker: NearbyPlacePickerViewModel;
  title: string;
  /**
   * Shown under the search field of the customer layout; the worker layout doesn't read it.
   */
  searchHint?: string;
}

function CustomerPicker({ picker, title, searchHint }: PickerProps) {
  const { anchor, isAnchorFromDevice, selected, isLocating, locationError } = useStateOf(picker);
  const [text, setText] = useState('');
  // Spaces alone don't count as a search, so the heading stays with nearby places. This decides
  // the heading and the empty state; the list itself comes from the picker.
  const isSearch = text.trim() !== '';

  // The field's text is kept here as typed, so it follows each keystroke without waiting for the
  // results. `options` goes through untouched, which lets the field ask for a search
  // `immediately`.
  const search = (text: string, options?: { immediately: boolean }) => {
    setText(text);
    void picker.search(text, options);
  };

  // Later assignments override earlier ones. Without an anchor the caption offers the current
  // position, whatever `isAnchorFromDevice` says.
  let caption = isAnchorFromDevice ? '当前位置' : '已设置的位置';
  if (!anchor) caption = '使用当前位置';
  // An anchor can be a bare point without a `place`; it then gets the same text as no anchor at
  // all. While locating, the progress text replaces either.
  let place = anchor?.place ? displayNameOf(anchor.place) : '获取手机当前位置';
  if (isLocating) place = '正在定位…';

  return (
    <CorvanePage
      appBar={
        <SearchAppBar title={title}>
          <PlaceSearchField value={text} onSearch={search} testId="locationSearchInput" />
          {searchHint && <CorvaneText variant="secondary">{searchHint}</CorvaneText>}
        </SearchAppBar>
      }
      bottomBar={
        <CorvaneBottomActionBar>
          <CorvaneText as="p" maxLines={selected && 1} className={styles.chosen}>
            {selected ? `已选 ${selected.name}` : '请从列表中选择一个地点'}
          </CorvaneText>
          <ConfirmButton picker={picker} size="default" />
        </CorvaneBottomActionBar>
      }
    >
      <div className={styles.content}>
        <CorvaneSurfaceCard padding={16} className={styles.anchor}>
          <div className={styles.anchorTexts}>
            <CorvaneText variant="secondary">{caption}</CorvaneText>
            <CorvaneText as="h2" variant="itemTitle">
              {place}
            </CorvaneText>
          </div>
          <CorvaneButton
            type="text"
            label="重新定位"
            loading={isLocating}
            onPressed={() => void picker.relocate()}
            testId="locationRelocateButton"
          />
          {locationError && (
            <CorvaneText as="p" variant="secondary" className={styles.anchorError}>
              {locationError}
            </CorvaneText>
          )}
        </CorvaneSurfaceCard>
        <PlaceList
          picker={picker}
          title={isSearch ? '搜索结果' : '附近地点'}
          onRetry={() => void picker.load()}
          empty={
            isSearch ? (
              <CorvaneEmpty title="未找到地点" type="search" />
            ) : (
              <CorvaneEmpty title={isLocating ? '定位中' : '搜索地点'} type="address" />
            )
          }
        />
      </div>
    </CorvanePage>
  );
}

function WorkerPicker({ picker, title }: PickerProps) {
  const route = useRoute();
  const { anchor, selected, isLocating, locationError } = useStateOf(picker);

  // The search page opens above this one with the anchor's city, if that is known. Leaving it
  // without a choice yields nothing, and the picker stays as it was.
  const search = async () => {
    const found = await searchAddress(route, { title: '搜索接单位置', city: anchor?.place?.city });
    if (found) await picker.acceptSearch(found);
  };

  // The card prefers the selected place and falls back to the anchor. Its address line joins the
  // regions with dots; `||` rather than `??` matters there, because joining an empty list gives an
  // empty string, which has to give way to the selection's `formattedAddress`.
  return (
    <CorvanePage
      appBar={
        <SearchAppBar title={title}>
          <CorvaneAppBarSearchEntry
            width="100%"
            hintText="搜索小区、街道或地点"
            onTap={() => void search()}
            testId="workerLocationSearchEntry"
          />
        </SearchAppBar>
      }
      bottomBar={
        <CorvaneBottomActionBar>
          <ConfirmButton picker={picker} size="large" />
        </CorvaneBottomActionBar>
      }
    >
      <div className={styles.content}>
        <CorvaneAddressLocationCard
          placeName={selected?.name ?? (anchor?.place && displayNameOf(anchor.place))}
          address={regionsOf(selected ?? anchor?.place).join(' · ') || selected?.formattedAddress}
          locating={isLocating}
          onRelocate={() => void picker.relocate()}
          hint={locationError}
        />
        <PlaceList
          picker={picker}
          title="附近地点"
          showDistances
          onRetry={() => void picker.load({ preserveSelection: true })}
          empty={isLocating ? <CorvaneProgress /> : <CorvaneEmpty title="搜索地点" type="address" />}
        />
      </div>
    </CorvanePage>
  );
}

interface PlaceListProps {
  picker: NearbyPlacePickerViewModel;
  title: string;
  /**
   * Left to the layout because the reloads differ: the worker layout asks to keep the selection,
   * the customer layout loads without options.
   */
  onRetry: () => void;
  /**
   * Drawn when nothing is loading, no error is set and there are no places. Each layout supplies
   * its own, which may itself depend on locating.
   */
  empty: ReactNode;
  /**
   * Also turns on the markers and the bold heading.
   */
  showDistances?: boolean;
}

function PlaceList({ picker, title, onRetry, empty, showDistances = false }: PlaceListProps) {
  const { anchor, places, selected, isLoading, lookupError } = useStateOf(picker);
  // One state wins at a time, in this order: loading, error, places, `empty`. Places that are
  // still held from before are therefore hidden during a reload and behind an error.
  let list = empty;
  if (isLoading) list = <CorvaneProgress label="正在查找地点…" />;
  else if (lookupError) {
    list = (
      <CorvaneErrorState
        title="暂时无法加载地点"
        message={lookupError}
        actionLabel="重新加载"
        onAction={onRetry}
      />
    );
  } else if (places.length > 0) {
    // Selection is compared by `id`, not by object, so a reloaded list still marks the chosen
    // place. Distances run from the anchor to the place and are left out while there is no anchor.
    list = (
      <PlaceChoices label={title}>
        {places.map((place) => (
          <PlaceChoice
            key={place.id}
            place={place}
            isSelected={place.id === selected?.id}
            onTap={() => picker.select(place)}
            showMarker={showDistances}
            distanceMeters={
              showDistances && anchor
                ? DistanceCalculator.between(anchor.location, place.location)
                : undefined
            }
          />
        ))}
      </PlaceChoices>
    );
  }
  // Dragging over the list puts the keyboard away, so that it doesn't cover the results after a
  // search.
  return (
    <section onTouchMove={putKeyboardAway}>
      <div className={styles.heading}>
        <CorvaneText as="h2" variant="itemTitle" className={clsx(showDistances && styles.bold)}>
          {title}
        </CorvaneText>
        {!isLoading && places.length > 0 && (
          <CorvaneText variant="secondary">{`${places.length} 个地点`}</CorvaneText>
        )}
      </div>
      {list}
    </section>
  );
}

function ConfirmButton({ picker, size }: { picker: NearbyPlacePickerViewModel; size: 'default' | 'large' }) {
  const route = useRoute<DeviceLocationObservation>();
  const { selected, isLoading, isLocating } = useStateOf(picker);
  // A selection may still be set while the picker is locating or loading anew. Checking all three
  // keeps a person from confirming a place that is about to be replaced.
  const isReady = selected !== undefined && !isLoading && !isLocating;
  // The handler is left `undefined` until then, so a tap has nothing to run. The result is read
  // from the picker at the moment of the tap.
  return (
    <CorvaneButton
      size={size}
      expand
      label="确定位置"
      onPressed={isReady ? () => route.close(picker.selection) : undefined}
    />
  );
}
