import { locationBackendProvider } from '#core/location/device-location-service.ts';
import { regionRepositoryProvider } from '#core/regions/regions.ts';
import { accountBlocksRepositoryProvider } from '#features/account-blocks/providers.ts';
import { customerAddressRepositoryProvider } from '#features/address/providers.ts';
import { workerAfterSalesRepositoryProvider } from '#features/after-sales/providers.ts';
import { bookingSettingsRepositoryProvider } from '#features/booking/providers.ts';
import { clientFeatureSettingsRepositoryProvider } from '#features/client-features/providers.ts';
import { customerCouponRepositoryProvider } from '#features/coupon/providers.ts';
import { workerFinanceRepositoryProvider } from '#features/finance/providers.ts';
import { customerInvitationRepositoryProvider } from '#features/invitation/providers.ts';
import { customerReviewRepositoryProvider } from '#features/orders/providers.ts';
import {
  customerPortalRepositoryProvider,
  workerPortalRepositoryProvider,
} from '#features/portal/providers.ts';
import {
  accountProfileRepositoryProvider,
  workerProfileRepositoryProvider,
} from '#features/profile/providers.ts';
import { workerReviewsRepositoryProvider } from '#features/reviews/providers.ts';
import { workerScheduleRepositoryProvider } from '#features/schedule/providers.ts';
import {
  workerCommercialPolicyRepositoryProvider,
  workerServiceAreaRepositoryProvider,
} from '#features/service-area/providers.ts';
import { customerWorkerRepositoryProvider } from '#features/workers/providers.ts';
import { type Binding, override } from '#runtime/providers/index.ts';
import type { Network } from './network-bindings.ts';

/** The repositories that are nothing but endpoints of the backend. */
export function endpointBindings({ signedIn, deferred }: Network): readonly Binding[] {
  const regions = deferred(async () => (await import('#api/region-codes-api.ts')).RegionCodesApi);
  const features = deferred(
    async () => (await import('#api/client-feature-settings-api.ts')).ClientFeatureSettingsApi,
  );
  return [
    override(
      bookingSettingsRepositoryProvider,
      deferred(async () => (await import('#api/booking-settings-api.ts')).BookingSettingsApi),
    ),
    override(clientFeatureSettingsRepositoryProvider, { fetchSettings: () => features.get() }),
    override(regionRepositoryProvider, {
      listChildren: async (parentCode) => (await regions.listChildren(parentCode)).items,
    }),
    override(
      accountBlocksRepositoryProvider,
      signedIn(async () => (await import('#api/account-blocks-api.ts')).AccountBlocksApi),
    ),
    override(
      accountProfileRepositoryProvider,
      signedIn(async () => (await import('#api/account-profile-api.ts')).AccountProfileApi),
    ),
    override(
      customerAddressRepositoryProvider,
      signedIn(async () => (await import('#api/customer-addresses-api.ts')).CustomerAddressesApi),
    ),
    override(
      customerCouponRepositoryProvider,
      signedIn(async () => (await import('#api/customer-coupons-api.ts')).CustomerCouponsApi),
    ),
    override(
      customerInvitationRepositoryProvider,
      signedIn(async () => (await import('#api/customer-invitation-api.ts')).CustomerInvitationApi),
    ),
    override(
      customerPortalRepositoryProvider,
      signedIn(async () => (await import('#api/portal-api.ts')).CustomerPortalApi),
    ),
    override(
      customerReviewRepositoryProvider,
      signedIn(async () => (await import('#api/customer-reviews-api.ts')).CustomerReviewsApi),
    ),
    override(
      customerWorkerRepositoryProvider,
      signedIn(async () => (await import('#api/customer-workers-api.ts')).CustomerWorkersApi),
    ),
    override(
      locationBackendProvider,
      signedIn(async () => (await import('#api/location-api.ts')).LocationApi),
    ),
    override(
      workerAfterSalesRepositoryProvider,
      signedIn(async () => (await import('#api/worker-after-sales-api.ts')).WorkerAfterSalesApi),
    ),
    override(
      workerCommercialPolicyRepositoryProvider,
      signedIn(async () => (await import('#api/worker-commercial-policy-api.ts')).WorkerCommercialPolicyApi),
    ),
    override(
      workerFinanceRepositoryProvider,
      signedIn(async () => (await import('#api/worker-finance-api.ts')).WorkerFinanceApi),
    ),
    override(
      workerPortalRepositoryProvider,
      signedIn(async () => (await import('#api/portal-api.ts')).WorkerPortalApi),
    ),
    override(
      workerProfileRepositoryProvider,
      signedIn(async () => (await import('#api/worker-profile-api.ts')).WorkerProfileApi),
    ),
    override(
      workerReviewsRepositoryProvider,
      signedIn(async () => (await import('#api/worker-reviews-api.ts')).WorkerReviewsApi),
    ),
    override(
      workerScheduleRepositoryProvider,
      signedIn(async () => (await import('#api/worker-schedule-api.ts')).WorkerScheduleApi),
    ),
    override(
      workerServiceAreaRepositoryProvider,
      signedIn(async () => (await import('#api/worker-service-area-api.ts')).WorkerServiceAreaApi),
    ),
  ];
}
