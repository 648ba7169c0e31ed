/*
 * Shows the technicians near the customer's place, with a search field, a filter bar and the list,
 * as a tab, as a page of its own or as a picker that closes with the chosen one. The page makes
 * one search object for all three: the field and filters work on `search.search`, and the list
 * shows `search.workers`, which may still belong to an earlier search. Rows are built by one
 * lasting function, so each row reads the current place for itself. The order button asks the
 * backend about the technician before their page opens, except in a picker.
 */
import { useEffect, useRef, useState } from 'react';
import { isSessionExpired } from '#api/client/errors.ts';
import type { CustomerWorkerModel } from '#api/customer-workers-models.ts';
import type { ServiceItemModel } from '#api/service-catalog-models.ts';
import emptyPicture from '#assets/images/worker-list-empty.svg';
import { errorText, requestFailures } from '#core/errors/error-text.ts';
import { useWithoutBlocked } from '#features/account-blocks/views.ts';
import {
  homeCurrentLocationProvider,
  homeQueryLocationProvider,
  homeServiceLocationProvider,
  servicePlaceAt,
} from '#features/service-location/providers.ts';
import { openHomeLocation } from '#features/service-location/routes.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvaneAppBarSearchField } from '#shared/ui/bars/corvane-app-bar-search-field.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneUnseenTitle } from '#shared/ui/bars/corvane-unseen-title.tsx';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import type { CorvaneListViewHandle } from '#shared/ui/lists/corvane-list-view.tsx';
import { LoadedList } from '#shared/ui/lists/loaded-list.tsx';
import { CorvaneLocationButton } from '#shared/ui/location/corvane-location-button.tsx';
import { CorvaneEmpty } from '#shared/ui/states/corvane-empty.tsx';
import { CorvaneFetchErrorState } from '#shared/ui/states/corvane-fetch-error-state.tsx';
import { CorvaneLinearProgress } from '#shared/ui/states/corvane-progress.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import {
  customerWorkerListCacheProvider,
  customerWorkerSearch,
} from '../application/customer-worker-search.ts';
import { bookableWorkerProvider, isWorkerNotAvailable } from '../application/customer-workers.ts';
import { openWorkerDetail, preloadWorkerDetail } from '../routes.ts';
import styles from './customer-workers-page.module.css';
import { WorkerCard } from './worker-card.tsx';
import { WorkerFilterBar } from './worker-filter-bar.tsx';
import { WorkerListSkeleton } from './worker-list-skeleton.tsx';

type Search = ReturnType<typeof customerWorkerSearch>;

interface CustomerWorkersPageProps {
  service?: ServiceItemModel | undefined;
  /** For the booking that is made from here. */
  couponId?: string | undefined;
  /** Closes with the chosen technician instead of opening their page. */
  isPicker?: boolean;
  /** The shell's tab, which is found again as it was left. */
  isTab?: boolean;
}

/** The technicians near the place where the customer wants to be visited. */
export function CustomerWorkersPage({
  service,
  couponId,
  isPicker = false,
  isTab = false,
}: CustomerWorkersPageProps) {
  // Made once for each mounted page, so field, filters and list keep the same providers; a later
  // change of `service` or `isTab` doesn't reach it.
  const [search] = useState(() => customerWorkerSearch({ service, isCached: isTab }));
  const workerRow = useWorkerRow({ couponId, isPicker });
  const list = useRef<CorvaneListViewHandle>(null);
  /** Who looks for others wants to see the best of them. */
  const showFirst = () => void list.current?.scrollToTop();
  useEffect(preloadWorkerDetail, []);
  return (
    <CorvanePage
      scrollsInside
      className={styles.page}
      appBar={
        <CorvaneAppBar
          titleAlignment="start"
          leading={isTab ? null : undefined}
          title={
            <div className={styles.title}>
              <LocationButton />
              <SearchField search={search} onChanged={showFirst} />
            </div>
          }
        />
      }
    >
      {!isTab && <CorvaneUnseenTitle>选择技师</CorvaneUnseenTitle>}
      <WorkerFilterBar search={search.search} onChosen={showFirst}>
        <Results search={search} workerRow={workerRow} list={list} isTab={isTab} />
      </WorkerFilterBar>
    </CorvanePage>
  );
}

function LocationButton() {
  const route = useRoute();
  const place = useValue(homeServiceLocationProvider, (location) => location?.label);
  const hasFailed = useLocationFailure();
  // A known place wins even after a failure; without one, the label tells a failure from waiting.
  const label = place ?? (hasFailed ? '选择位置' : '位置加载中');
  return (
    <CorvaneLocationButton
      plain
      label={label}
      semanticLabel={`${label}，点击切换地址`}
      onTap={() => void openHomeLocation(route)}
      testId="workersLocationButton"
    />
  );
}

/** Whether it can't be said where the customer is, as long as they haven't chosen a place. */
function useLocationFailure() {
  const choice = useValue(homeQueryLocationProvider);
  const device = useValue(homeCurrentLocationProvider);
  return choice.hasError || (choice.value?.kind === 'device' && device.hasError);
}

interface SearchFieldProps {
  search: Search;
  onChanged: () => void;
}

function SearchField({ search, onChanged }: SearchFieldProps) {
  const providers = useProviders();
  // Read once, so the field starts with the keyword its search already has. From then on it keeps
  // its own text, and every change is passed on to the search.
  const [text, setText] = useState(() => providers.read(search.search).keyword);
  const change = (next: string, isImmediate = false) => {
    setText(next);
    providers.notifier(search.search).setKeyword(next, { isImmediate });
    onChanged();
  };
  return (
    <CorvaneAppBarSearchField
      hintText="搜索技师或服务"
      width="min(45vw, 288px)"
      value={text}
      onChanged={(next) => change(next)}
      onClear={() => change('', true)}
    />
  );
}

interface ResultsProps {
  search: Search;
  workerRow: (worker: CustomerWorkerModel) => React.ReactNode;
  list: React.RefObject<CorvaneListViewHandle | null>;
  isTab: boolean;
}

/**
 * Decides in this order: no place, a failure that takes the whole area, then the list with what is
 * to be said above it. The hooks must all run before the first return.
 */
function Results({ search, workerRow, list, isTab }: ResultsProps) {
  const providers = useProviders();
  const route = useRoute();
  const location = useValue(homeServiceLocationProvider);
  // Compared by identity with the search that the found list carries, so an equal copy would count
  // as another search.
  const wanted = useValue(search.search);
  const { value: found, error, hasError, loading } = useValue(search.workers);
  // A failure to locate matters only while there is no place to search around.
  const hasNoLocation = useLocationFailure() && !location;
  const reload = () => providers.refresh(search.workers);
  const withoutBlocked = useWithoutBlocked(accountIdOf);

  if (hasNoLocation) {
    return (
      <CorvaneEmpty
        fullPage
        type="address"
        title="暂时无法获取位置"
        actionLabel="选择服务地址"
        onAction={() => void openHomeLocation(route)}
      />
    );
  }
  /** Those who are shown were found for something else. */
  const isOutdated = found !== undefined && found.search !== wanted;
  // An expired session replaces the list, whether loading or loading more ran into it. Any other
  // error does so only when the list belongs to another search: if loading fails after a changed
  // filter, the old rows would answer the wrong question. If the same search fails to refresh, the
  // rows stay under a retry button, and a first load that fails is left to LoadedList.
  const failure = [error, found?.loadMoreError].find(isSessionExpired) ?? (isOutdated ? error : undefined);
  if (failure !== undefined) {
    return (
      <CorvaneFetchErrorState
        error={failure}
        title="技师加载失败"
        whenExpired="请重新登录后查看技师"
        onRetry={() => providers.reset(search.workers)}
      />
    );
  }
  return (
    <div className={styles.results}>
      {hasError && found && (
        <CorvaneButton
          type="text"
          size="small"
          label="列表更新失败，点击重试"
          loading={loading}
          onPressed={() => void reload().catch(() => {})}
        />
      )}
      {isOutdated && (
        <div className={styles.progress}>
          <CorvaneLinearProgress />
        </div>
      )}
      <div className={styles.list}>
        <LoadedList
          // Another place has a list of its own, which begins at its top.
          key={location?.queryKey}
          ref={list}
          from={search.workers}
          failure="技师加载失败"
          rowsOf={withoutBlocked}
          place={isTab ? providers.read(customerWorkerListCacheProvider).place : undefined}
          itemBuilder={workerRow}
          gap={12}
          padding="12px max(16px, 50% - 320px) calc(30px + var(--safe-bottom))"
          loading={<WorkerListSkeleton />}
          empty={<CorvaneEmpty fullPage title="暂无匹配技师" asset={emptyPicture} />}
        />
      </div>
    </div>
  );
}

/**
 * Outside the component, so that each render passes the same function to the hook.
 */
const accountIdOf = ({ accountId }: CustomerWorkerModel) => accountId;

interface WorkerRowOptions {
  couponId: string | undefined;
  isPicker: boolean;
}

/** The row of a technician, and what a tap on it does. The same function on every render keeps rows as they are. */
function useWorkerRow({ couponId, isPicker }: WorkerRowOptions) {
  const providers = useProviders();
  const route = useRoute<CustomerWorkerModel>();

  // The state initializer's result is kept, so these functions hold the `couponId`, `isPicker` and
  // route of the first render. The location can change, so it is read when a tap comes.
  const [workerRow] = useState(() => {
    // One flag for all rows: while one technician is checked, ordering another does nothing.
    let isChecking = false;

    // A picker says why it refuses, status before distance, and closes only with someone who is
    // available and within the area. Otherwise the page opens even for a technician who is busy or
    // too far away.
    const open = (worker: CustomerWorkerModel) => {
      if (!isPicker) return void openWorkerDetail(route, worker.workerNo, { worker, couponId });
      if (worker.workStatus !== 'available') return CorvaneToast.info('技师暂不可预约');
      if (!worker.withinServiceArea) return CorvaneToast.info('请选择就近技师下单');
      route.close(worker);
    };

    /** Opens the page with what the backend says now: the list may be minutes old. */
    const order = async (worker: CustomerWorkerModel) => {
      // A picker decides on the list's own data and asks nothing.
      if (isPicker) return open(worker);
      if (isChecking) return;
      const location = providers.read(homeServiceLocationProvider);
      if (!location) return CorvaneToast.info('正在获取当前位置，请稍后再试');
      // Set only after the early returns, as these don't pass the finally that clears it.
      isChecking = true;
      try {
        const query = { workerNo: worker.workerNo, ...servicePlaceAt(location) };
        open(await providers.refresh(bookableWorkerProvider(query)));
      } catch (error) {
        // Returned, not thrown: the card's `useAction` gets the refusal as the outcome of the tap.
        return { notice: refusalText(error) };
      } finally {
        isChecking = false;
      }
    };

    return (worker: CustomerWorkerModel) => (
      <WorkerRow worker={worker} isPicker={isPicker} onOpen={open} onOrder={order} />
    );
  });
  return workerRow;
}

/**
 * Reads the place itself, because the lasting row function would not pass on a new one.
 */
function WorkerRow(card: Omit<React.ComponentProps<typeof WorkerCard>, 'place'>) {
  const location = useValue(homeServiceLocationProvider);
  return <WorkerCard {...card} place={servicePlaceAt(location)} />;
}

/**
 * A technician who isn't available gets one fixed text; other errors go through errorText with a
 * fallback.
 */
const refusalText = (error: unknown) =>
  isWorkerNotAvailable(error)
    ? '请选择就近技师下单'
    : errorText(error, '暂时无法确认技师状态，请稍后重试', requestFailures);
