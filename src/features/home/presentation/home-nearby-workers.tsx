/*
 * Shows up to three technicians near the chosen place, or asks for what is missing to find them.
 * Content reads the home query and picks between the list, a request for an address and the
 * skeletons. Choosing an address updates the shared query location. Workers then loads the
 * technicians for the selection, drops blocked accounts and opens a technician's detail on a tap.
 */
import { useEffect } from 'react';
import type { CustomerWorkerModel } from '#api/customer-workers-models.ts';
import { useWithoutBlocked } from '#features/account-blocks/views.ts';
import { pickAddress } from '#features/address/routes.ts';
import type { HomeQueryLocationSelection } from '#features/service-location/domain/home-query-location.ts';
import { homeQueryLocationProvider } from '#features/service-location/providers.ts';
import { nearbyWorkersProvider } from '#features/workers/providers.ts';
import { openWorkerDetail, preloadWorkerDetail } from '#features/workers/routes.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { CorvaneFetchErrorState } from '#shared/ui/states/corvane-fetch-error-state.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { customerHomeQueryProvider, homeNearbyWorkersProvider } from '../application/customer-home-query.ts';
import styles from './home-nearby-workers.module.css';
import { HomeMessage, HomeSectionHeading } from './home-section.tsx';
import { HomeWorkerTile, HomeWorkerTileSkeleton } from './home-worker-tile.tsx';

/**
 * Applied after blocked accounts are removed, so it limits what is seen, not what is loaded.
 */
const shownCount = 3;

/** The best technicians near the chosen place, or what is missing to find them. */
export const HomeNearbyWorkers = ({ onMore }: { onMore: () => void }) => (
  <section className={styles.section}>
    <HomeSectionHeading title="附近技师" onMore={onMore} testId="homeMoreWorkers" />
    <Content />
  </section>
);

function Content() {
  const { selection, current, nearby } = useValue(customerHomeQueryProvider);
  // The order of these checks matters: a selection with a usable point wins, and only without one
  // is the reason for its absence looked at.
  if (selection && nearby) return <Workers selection={selection} />;
  // Compared with false on purpose: a selection without an address, or an address that doesn't
  // state its readiness, falls through to the next check.
  if (selection?.address?.locationReady === false) {
    return <AddressMessage title="地址未定位" actionLabel="完善地址" />;
  }
  // Only a device selection whose location has failed needs the person to choose an address. A
  // missing selection, or a device still being located, keeps the skeletons.
  if (selection?.kind !== 'device' || !current.hasError) return <Skeletons />;
  return <AddressMessage title="选择服务地址" actionLabel="选择地址" />;
}

function AddressMessage({ title, actionLabel }: { title: string; actionLabel: string }) {
  const providers = useProviders();
  const route = useRoute();
  const choose = async () => {
    const places = providers.notifier(homeQueryLocationProvider);
    // The id of the address in use, if there is one, goes along to the picker.
    const address = await pickAddress(route, places.state.value?.address?.id);
    // Coming back without an address leaves the selection as it was. The notifier is looked up
    // again here, since the picker may have been open for a while.
    if (address) await providers.notifier(homeQueryLocationProvider).selectAddress(address);
  };
  return (
    <CorvaneSurfaceCard padding={12}>
      <HomeMessage type="address" title={title} actionLabel={actionLabel} onAction={() => void choose()} />
    </CorvaneSurfaceCard>
  );
}

function Workers({ selection }: { selection: HomeQueryLocationSelection }) {
  const providers = useProviders();
  const route = useRoute();
  const { nearby } = useValue(customerHomeQueryProvider);
  const workersProvider = homeNearbyWorkersProvider(selection);
  // The worker already loaded is passed along with its number, so the detail page is handed the
  // data of the tile.
  const open = (worker: CustomerWorkerModel) => void openWorkerDetail(route, worker.workerNo, { worker });
  const withoutBlocked = useWithoutBlocked(accountIdOf);
  const found = useValue(workersProvider);
  const { hasValue } = found;
  // Not before: those who are shown come first.
  useEffect(() => {
    // Runs when a value first appears, and again only if it goes away and comes back, not on each
    // new list.
    if (hasValue) preloadWorkerDetail();
  }, [hasValue]);
  return found.match({
    value: (nearest) => {
      // Filtered before it is cut: with five found and the second blocked, the first, third and
      // fourth are shown. Cutting first would leave only two. If all are blocked, the empty
      // message appears.
      const workers = withoutBlocked(nearest).slice(0, shownCount);
      return workers.length === 0 ? (
        <CorvaneSurfaceCard padding={12}>
          <HomeMessage type="data" title="附近暂无技师" />
        </CorvaneSurfaceCard>
      ) : (
        <div className={styles.workers} data-testid="nearbyWorkersList">
          {workers.map((worker) => (
            <HomeWorkerTile
              key={worker.workerNo}
              worker={worker}
              place={nearby}
              onOpen={() => open(worker)}
            />
          ))}
        </div>
      );
    },
    error: (error) => (
      <CorvaneFetchErrorState
        compact
        error={error}
        title="附近技师加载失败"
        onRetry={() => providers.reset(nearbyWorkersProvider)}
      />
    ),
    loading: () => <Skeletons />,
  });
}

/**
 * Kept outside the component, so that useWithoutBlocked gets the same function on each render.
 */
const accountIdOf = ({ accountId }: CustomerWorkerModel) => accountId;

const Skeletons = () => (
  <div className={styles.workers} role="status" aria-label="附近技师加载中">
    <HomeWorkerTileSkeleton />
    <HomeWorkerTileSkeleton />
  </div>
);
