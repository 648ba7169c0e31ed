import { useEffect, useState } from 'react';
import type { CustomerAddressModel } from '#api/customer-addresses-models.ts';
import type { CustomerWorkerModel } from '#api/customer-workers-models.ts';
import { errorText } from '#core/errors/error-text.ts';
import { pickAddress } from '#features/address/routes.ts';
import {
  type HomeServiceLocation,
  homeServiceLocationProvider,
  servicePlaceAt,
} from '#features/service-location/providers.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { AsyncValue, provider, useProviders, useValue } from '#runtime/providers/index.ts';
import { useLasting } from '#runtime/use-lasting.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneEmpty } from '#shared/ui/states/corvane-empty.tsx';
import { CorvaneFetchErrorState } from '#shared/ui/states/corvane-fetch-error-state.tsx';
import { CorvaneProgress } from '#shared/ui/states/corvane-progress.tsx';
import { customerWorkerDetailProvider, isWorkerNotAvailable } from '../application/customer-workers.ts';
import { WorkerDetail } from './worker-detail.tsx';

interface WorkerDetailPageProps {
  workerNo: string;
  /** Shown until the technician's own data is there. */
  worker?: CustomerWorkerModel | undefined;
  couponId?: string | undefined;
  /** In place of where the customer usually wants to be visited. */
  location?: HomeServiceLocation | undefined;
}

/** Without a place nobody can be asked about a technician. */
const noAddressYetProvider = provider('noAddressYet', () => AsyncValue.loading<CustomerWorkerModel>());

/** Everything about one technician, and the way to book them. */
export function WorkerDetailPage({ workerNo, worker, couponId, location }: WorkerDetailPageProps) {
  const providers = useProviders();
  const route = useRoute();
  const [address, setAddress] = useState<CustomerAddressModel>();
  const home = useValue(homeServiceLocationProvider);
  const from = address ? { address } : (location ?? home);
  const place = servicePlaceAt(from);
  const hasPlace =
    Boolean(place.addressId) || (place.latitude !== undefined && place.longitude !== undefined);

  const source = hasPlace ? customerWorkerDetailProvider({ workerNo, ...place }) : noAddressYetProvider;
  const detail = useValue(source);
  // Another address asks again. What was there stays until the answer comes.
  const [known, setKnown] = useState(worker);
  useEffect(() => {
    if (detail.value) setKnown(detail.value);
  }, [detail.value]);
  const shown = detail.value ?? known;
  // A request that only got lost once is soon repeated: the page stays until then.
  const isFailing = useLasting(detail.hasError, 1500);
  const hasFailed = detail.hasError && (isFailing || !shown || !detail.retrying);

  const chooseAddress = async () => {
    const chosen = await pickAddress(route, place.addressId);
    if (chosen) setAddress(chosen);
  };

  if (shown && !hasFailed) {
    return (
      <WorkerDetail
        worker={shown}
        isCurrent={!hasPlace || detail.hasValue}
        place={place}
        booking={{
          couponId,
          address: address ?? location?.address,
          isAddressFixed: Boolean(location ?? address),
        }}
        onChooseAddress={() => void chooseAddress()}
      />
    );
  }
  // Asking again doesn't bring the technician there, another address may.
  const isOutOfReach = isWorkerNotAvailable(detail.error);
  return (
    <CorvanePage appBar={<CorvaneAppBar title="技师详情" />}>
      {!hasPlace || isOutOfReach ? (
        <CorvaneEmpty
          fullPage
          type="address"
          title={isOutOfReach ? errorText(detail.error) : '请选择服务地址以查看技师详情'}
          actionLabel="选择地址"
          onAction={() => void chooseAddress()}
        />
      ) : hasFailed ? (
        <CorvaneFetchErrorState
          error={detail.error}
          title="技师资料加载失败"
          onRetry={() => providers.reset(source)}
        />
      ) : (
        <CorvaneProgress />
      )}
    </CorvanePage>
  );
}
