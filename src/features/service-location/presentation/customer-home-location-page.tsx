/*
 * Lets the person pick the device's place or a saved address, and puts the choice into
 * `homeQueryLocationProvider`, from which the rest of the app learns it. The page holds the search
 * text; `AddressSection` turns it into a filtered list, and `CurrentLocationCard` shows and renews
 * the device's place. Choosing a known place sets the state and closes the route at once. Without
 * a known place, `useRelocation` has to locate the device first, and it closes the route itself if
 * that succeeds.
 */
import { useEffect, useRef, useState } from 'react';
import { type CustomerAddressModel, fullAddress } from '#api/customer-addresses-models.ts';
import { errorText } from '#core/errors/error-text.ts';
import { displayNameOf } from '#core/location/device-location-observation.ts';
import { deviceLocationServiceProvider } from '#core/location/device-location-service.ts';
import { addressContact } from '#features/address/domain/address-texts.ts';
import { customerAddressesProvider } from '#features/address/providers.ts';
import { openAddresses, openNewAddress } from '#features/address/routes.ts';
import { lifecycle } from '#runtime/lifecycle.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { unbrokenAddress } from '#shared/format/addresses.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvaneAppBarSearchField } from '#shared/ui/bars/corvane-app-bar-search-field.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneUnseenTitle } from '#shared/ui/bars/corvane-unseen-title.tsx';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { CorvaneCell } from '#shared/ui/cells/corvane-cell.tsx';
import { CorvaneSelectionIndicator } from '#shared/ui/forms/corvane-selection-indicator.tsx';
import { CorvaneRefresh } from '#shared/ui/lists/corvane-refresh.tsx';
import { CorvaneEmpty } from '#shared/ui/states/corvane-empty.tsx';
import { CorvaneProgress } from '#shared/ui/states/corvane-progress.tsx';
import { CorvaneDisclosureArrow } from '#shared/ui/surfaces/corvane-disclosure-arrow.tsx';
import { CorvaneDividedRows } from '#shared/ui/surfaces/corvane-divided-rows.tsx';
import { CorvaneInsetDivider } from '#shared/ui/surfaces/corvane-divider.tsx';
import { CorvaneSectionTitle } from '#shared/ui/surfaces/corvane-section-heading.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { homeCurrentLocationProvider } from '../application/home-current-location-controller.ts';
import {
  homeLocationActionsProvider,
  homeLocationAddressOptionsProvider,
} from '../application/home-location-choice.ts';
import { homeQueryLocationProvider } from '../application/home-query-location-controller.ts';
import { homeServiceAddressIdProvider } from '../application/home-service-location.ts';
import styles from './customer-home-location-page.module.css';
import { showHomeLocationSettings } from './show-home-location-settings.ts';

/** Where technicians are looked for: where the device is, or at a saved address. Closes once that is decided. */
export function CustomerHomeLocationPage() {
  const actions = useValue(homeLocationActionsProvider);
  // Kept as typed, spaces included, so that the field shows what was entered. The list gets it
  // trimmed, so " road " and "road" use the same options.
  const [query, setQuery] = useState('');
  return (
    <CorvanePage
      className={styles.page}
      appBar={
        <CorvaneAppBar
          titleAlignment="start"
          title={
            <CorvaneAppBarSearchField
              width="100%"
              hintText="搜索地址"
              value={query}
              onChanged={setQuery}
              onClear={() => setQuery('')}
              testId="homeLocationSearchField"
            />
          }
        />
      }
    >
      <CorvaneUnseenTitle>选择位置</CorvaneUnseenTitle>
      <CorvaneRefresh onRefresh={() => actions.refresh()}>
        <div className={styles.content}>
          <CurrentLocationCard />
          <AddressSection query={query.trim()} />
        </div>
      </CorvaneRefresh>
    </CorvanePage>
  );
}

/**
 * A tap on the card chooses the known place as it is, while the button locates anew before
 * choosing.
 */
function CurrentLocationCard() {
  const route = useRoute();
  const providers = useProviders();
  const { value: location, loading, hasError } = useValue(homeCurrentLocationProvider);
  const relocate = useRelocation();
  // `loading` also covers a load begun elsewhere, such as by pulling to refresh. `isBusy` also
  // covers the time after locating in which the person is offered the settings.
  const isLocating = loading || relocate.isBusy;

  const choose = () => {
    // `relocate` chooses the device and closes the page by itself, so nothing more may happen
    // here.
    if (!location) return void relocate.run();
    // Needs no waiting: the state is set before the first `await` in the controller, and just the
    // write to the cache goes on after the page has closed.
    void providers.notifier(homeQueryLocationProvider).selectDeviceLocation();
    route.close();
  };

  // Later lines win. With a named place and a denied permission the name is shown, not the
  // failure; during a load the progress text replaces both. A place without a name keeps the text
  // chosen here.
  let label = hasError ? '定位失败' : '当前位置';
  if (location?.place) label = displayNameOf(location.place);
  if (loading) label = '定位中';

  return (
    <CorvaneSurfaceCard className={styles.current} testId="homeCurrentLocationCard">
      <CorvanePressable className={styles.location} onPressed={isLocating ? undefined : choose}>
        <CorvaneText variant="secondary">当前定位</CorvaneText>
        <CorvaneText variant="itemTitle" maxLines={1} testId="homeCurrentLocationPageLabel">
          {label}
        </CorvaneText>
        {!location && hasError && !loading && (
          <CorvaneText variant="secondary" color="error" maxLines={2}>
            请检查定位权限或点击重新定位
          </CorvaneText>
        )}
      </CorvanePressable>
      <CorvaneButton
        type="text"
        icon="relocate"
        label={loading ? '定位中…' : '重新定位'}
        loading={loading}
        onPressed={isLocating ? undefined : () => void relocate.run()}
        testId="homeRelocateButton"
      />
    </CorvaneSurfaceCard>
  );
}

/** Locates the device and chooses its place. Where the settings must help, it tries again after a visit there. */
function useRelocation() {
  const route = useRoute();
  const providers = useProviders();
  const actions = useValue(homeLocationActionsProvider);
  // Goes from 'unused' to 'offered' when the settings are proposed, to 'visited' when the app then
  // leaves the foreground, and back to 'unused' on return. A ref suits this, as nothing on screen
  // depends on it and the listener must see the latest value.
  const settings = useRef<'unused' | 'offered' | 'visited'>('unused');

  useEffect(
    () =>
      lifecycle.listen((state) => {
        if (state !== 'resumed') {
          // Leaving the app for another reason finds 'unused' here and changes nothing, so coming
          // back then doesn't locate again.
          if (settings.current === 'offered') settings.current = 'visited';
        } else if (settings.current === 'visited') {
          // Reset first, so one visit to the settings leads to one reload.
          settings.current = 'unused';
          // Asks for no permission and chooses nothing. The card shows the new place, and the
          // person still has to tap it.
          void providers.notifier(homeCurrentLocationProvider).reload();
        }
      }),
    [providers],
  );

  return useAction(async () => {
    // The route is checked after the device has answered, so leaving the page meanwhile keeps the
    // earlier choice.
    const outcome = await actions.relocate(() => route.isOpen());
    // Nothing to report: another attempt is under way, or the result is no longer wanted.
    if (!outcome) return;
    if (outcome.selected) return route.close();
    // Set before the settings are offered, since the app can go to the background while the call
    // below is still waiting.
    settings.current = 'offered';
    const device = providers.read(deviceLocationServiceProvider);
    const hasOpened = await showHomeLocationSettings(route, device, outcome.error);
    // Without a visit to the settings, a later return to the app must not count as one.
    if (!hasOpened) settings.current = 'unused';
    // Strictly `false` means that opening failed. Another empty answer ends quietly, without a
    // notice.
    if (hasOpened === false) return { notice: '无法打开设置，请手动前往系统设置开启定位' };
  });
}

function AddressSection({ query }: { query: string }) {
  const route = useRoute();
  const providers = useProviders();
  // `visible` is undefined until a list has loaded, which separates "not there yet" from "nothing
  // found". A list that is there goes before an error, so the failure text and its button appear
  // just when there is nothing to show.
  const { state, visible } = useValue(homeLocationAddressOptionsProvider(query));

  /** The list may be another one when that page closes. */
  const reloadAfter = async (closing: Promise<unknown>) => {
    // The list is marked stale after that page has closed, so that changes made there are included
    // in the next load.
    await closing;
    providers.invalidate(customerAddressesProvider);
  };
  // Serves the button and also the rows whose address lacks a place on the map.
  const manage = () => void reloadAfter(openAddresses(route));
  const loadAgain = useAction(
    async () => void (await providers.refresh(customerAddressesProvider)),
    () => {},
  );

  return (
    <CorvaneSurfaceCard>
      <div className={styles.heading}>
        <CorvaneSectionTitle title="地址列表" />
        <div className={styles.links}>
          <CorvaneButton
            type="text"
            size="small"
            label="新增"
            onPressed={() => void reloadAfter(openNewAddress(route))}
            testId="homeLocationAddAddressButton"
          />
          <CorvaneButton
            type="text"
            size="small"
            label="管理"
            onPressed={manage}
            className={styles.manage}
            testId="homeLocationManageAddressesButton"
          />
        </div>
      </div>
      <CorvaneInsetDivider indent={16} endIndent={16} />
      {visible && visible.length > 0 && (
        <CorvaneDividedRows>
          {visible.map((address) => (
            <AddressRow key={address.id} address={address} onComplete={manage} />
          ))}
        </CorvaneDividedRows>
      )}
      {visible?.length === 0 && (
        <CorvaneEmpty title={query ? '未找到地址' : '暂无地址'} type={query ? 'search' : 'address'} />
      )}
      {!visible && state.hasError && (
        <div className={styles.failure}>
          <CorvaneText as="p">{errorText(state.error)}</CorvaneText>
          <CorvaneButton
            type="text"
            label="重新加载"
            loading={loadAgain.isBusy}
            onPressed={() => void loadAgain.run()}
          />
        </div>
      )}
      {!visible && !state.hasError && (
        <div className={styles.loading}>
          <CorvaneProgress />
        </div>
      )}
    </CorvaneSurfaceCard>
  );
}

interface AddressRowProps {
  address: CustomerAddressModel;
  /** Leads to where a place on the map can be given to an address that has none. */
  onComplete: () => void;
}

/**
 * `locationReady` decides the whole row: a ready address shows its contact and can be chosen,
 * while another shows a hint and an arrow and leads to the address pages.
 */
function AddressRow({ address, onComplete }: AddressRowProps) {
  const route = useRoute();
  const providers = useProviders();
  // Compares ids because a reloaded list has new objects. While the device is chosen the id is
  // undefined, so no row is marked.
  const isChosen = useValue(homeServiceAddressIdProvider) === address.id;
  const { locationReady } = address;

  const choose = () => {
    // The choice is already in the state when the route closes; storing it continues in the
    // background.
    void providers.notifier(homeQueryLocationProvider).selectAddress(address);
    route.close();
  };

  return (
    <CorvaneCell
      title={
        <CorvaneText maxLines={2} testId="homeOrderAddressTitle">
          {unbrokenAddress(fullAddress(address))}
        </CorvaneText>
      }
      subtitle={
        <CorvaneText
          maxLines={2}
          color={locationReady ? undefined : 'error'}
          testId="homeOrderAddressContact"
        >
          {locationReady ? addressContact(address) : '地址尚未定位，点击前往完善'}
        </CorvaneText>
      }
      trailing={
        locationReady ? (
          <CorvaneSelectionIndicator selected={isChosen} />
        ) : (
          <CorvaneDisclosureArrow size={20} />
        )
      }
      onTap={locationReady ? choose : onComplete}
      testId={`homeOrderAddress_${address.id}`}
    />
  );
}
