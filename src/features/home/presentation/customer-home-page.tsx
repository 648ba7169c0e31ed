/*
 * Lays out the customer's home: a bar with the location and a search entry, then banners, services
 * and nearby technicians in one refreshable area. Banners and services hand their taps back here,
 * where they become a booking or a short message, while the search entry and the technicians'
 * "more" both lead to the workers tab. The page also starts the questions that the home asks by
 * itself, using the same actions object that does the refresh.
 */
import { useState } from 'react';
import type { HomeBannerModel } from '#api/home-banners-models.ts';
import type { ServiceItemModel } from '#api/service-catalog-models.ts';
import { openBooking } from '#features/booking/routes.ts';
import { serviceCatalogProvider } from '#features/service-catalog/providers.ts';
import { homeServiceLocationProvider } from '#features/service-location/providers.ts';
import { openHomeLocation } from '#features/service-location/routes.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { customerShellTabProvider } from '#shared/application/shell-tabs.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvaneAppBarSearchEntry } from '#shared/ui/bars/corvane-app-bar-search-field.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneRefresh } from '#shared/ui/lists/corvane-refresh.tsx';
import { CorvaneLocationButton } from '#shared/ui/location/corvane-location-button.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { customerHomeActionsProvider } from '../application/customer-home-actions.ts';
import { customerHomeQueryProvider } from '../application/customer-home-query.ts';
import styles from './customer-home-page.module.css';
import { HomeBanners } from './home-banners.tsx';
import { HomeNearbyWorkers } from './home-nearby-workers.tsx';
import { HomeServices } from './home-services.tsx';
import { useHomeQuestions } from './use-home-questions.ts';

/** What a customer sees first: the place, the services, and who is near by. */
export function CustomerHomePage() {
  const providers = useProviders();
  const route = useRoute();
  const actions = useValue(customerHomeActionsProvider);
  useHomeQuestions(actions);
  // Serves only as the key of HomeBanners, so its number has no meaning beyond being different
  // after each refresh.
  const [refreshCount, setRefreshCount] = useState(0);

  const openWorkersTab = () => providers.notifier(customerShellTabProvider).openTab('workers');
  const book = (service: ServiceItemModel) => void openBooking(route, { service });
  const openBanner = ({ actionType, actionValue }: HomeBannerModel) => {
    // Banners with another action, or with a missing or empty value, do nothing when tapped.
    if (actionType !== 'SERVICE_ITEM' || !actionValue) return;
    // Read at the tap instead of watched, so the page doesn't render again for each change of the
    // catalogue. A loaded list without the id means that the service can't be booked; with no
    // list, the message depends on whether loading failed or is still going on.
    const { value: services, hasError } = providers.read(serviceCatalogProvider);
    const service = services?.find(({ id }) => id === actionValue);
    if (service) book(service);
    else if (services) CorvaneToast.info('关联服务当前不可预约');
    else CorvaneToast.info(hasError ? '服务项目加载失败，请重试' : '服务项目正在加载，请稍后再试');
  };

  return (
    <CorvanePage
      appBar={
        <CorvaneAppBar
          titleAlignment="start"
          leading={null}
          title={
            <div className={styles.header}>
              <LocationButton />
              <CorvaneAppBarSearchEntry
                hintText="搜索技师名称"
                onTap={openWorkersTab}
                testId="homeAppBarSearch"
              />
            </div>
          }
        />
      }
      scrollsInside
    >
      <CorvaneRefresh
        className={styles.sections}
        onRefresh={() => {
          // A new key mounts the banners afresh, so the carousel starts again at its first
          // picture.
          setRefreshCount((count) => count + 1);
          return actions.refresh();
        }}
      >
        <HomeBanners key={refreshCount} onOpen={openBanner} />
        <HomeServices onOpen={book} />
        <HomeNearbyWorkers onMore={openWorkersTab} />
      </CorvaneRefresh>
    </CorvanePage>
  );
}

function LocationButton() {
  const route = useRoute();
  const { selection, current } = useValue(customerHomeQueryProvider);
  const place = useValue(homeServiceLocationProvider);
  // A point chosen on the map may have no place name, and then gets a fixed label instead of the
  // general fallback.
  const isNamelessPoint = selection?.kind === 'map' && !selection.location.place;
  const label = !selection ? '位置加载中' : isNamelessPoint ? '地图选点' : (place?.label ?? '选择位置');
  // Only a first load counts as locating: a reload that still has an earlier value keeps the full
  // spoken label.
  const isLocating = !selection || (current.loading && !current.hasValue);
  return (
    <CorvaneLocationButton
      label={label}
      semanticLabel={isLocating ? '选择位置' : `当前位置 ${label}，点击管理位置`}
      onTap={() => void openHomeLocation(route)}
      testId="homeCurrentLocationButton"
    />
  );
}
