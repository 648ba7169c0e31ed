import type { AuthorizedRunner } from '#core/session/authorized-access-token.ts';
import { fetchedAhead } from '#runtime/fetch-ahead.ts';
import {
  DroppedRun,
  type PlainProvider,
  ProviderError,
  type ProviderOptions,
  provider,
  type Ref,
} from '#runtime/providers/index.ts';
import type { ApiClient } from './client/api-client.ts';
import { type Deferred, deferredEndpoint, type SignedIn, signedInEndpoint } from './deferred-endpoint.ts';

/**
 * Every area of the backend, as features call it. The code of an area loads with its first call.
 *
 * ```ts
 * ref.read(customerAddressRepositoryProvider).remove(addressId)
 * ```
 */

/** Whom the signed-in person doesn't want to meet. */
export const accountBlocksRepositoryProvider = signedIn(
  'AccountBlocksRepository',
  async () => (await import('./account-blocks-api.ts')).AccountBlocksApi,
);

export const accountDevicesApiProvider = deferred(
  'AccountDevicesApi',
  async () => (await import('./account-devices-api.ts')).AccountDevicesApi,
);

/** The signed-in person's profile, phone number, e-mail address and bound accounts. */
export const accountProfileRepositoryProvider = signedIn(
  'AccountProfileRepository',
  async () => (await import('./account-profile-api.ts')).AccountProfileApi,
);

export const appVersionsApiProvider = deferred(
  'AppVersionsApi',
  async () => (await import('./app-versions-api.ts')).AppVersionsApi,
);

/** The platform's rules for bookings. */
export const bookingSettingsRepositoryProvider = deferred(
  'BookingSettingsRepository',
  async () => (await import('./booking-settings-api.ts')).BookingSettingsApi,
);

/** The backend's switches; features read them by `clientFeatureSettingsRepositoryProvider`. */
export const clientFeatureSettingsApiProvider = deferred(
  'ClientFeatureSettingsApi',
  async () => (await import('./client-feature-settings-api.ts')).ClientFeatureSettingsApi,
);

/** The places at which the signed-in customer wants to be visited. */
export const customerAddressRepositoryProvider = signedIn(
  'CustomerAddressRepository',
  async () => (await import('./customer-addresses-api.ts')).CustomerAddressesApi,
);

/** The customer's coupons, and those that technicians give away. */
export const customerCouponRepositoryProvider = signedIn(
  'CustomerCouponRepository',
  async () => (await import('./customer-coupons-api.ts')).CustomerCouponsApi,
);

/** The customer's own code, and who invited them. */
export const customerInvitationRepositoryProvider = signedIn(
  'CustomerInvitationRepository',
  async () => (await import('./customer-invitation-api.ts')).CustomerInvitationApi,
);

/** Orders without the device's copies; features read them by `customerOrderRepositoryProvider`. */
export const customerOrdersApiProvider = signedIn(
  'CustomerOrdersApi',
  async () => (await import('./customer-orders-api.ts')).CustomerOrdersApi,
);

/** What the platform tells customers, and what they have to say to it. */
export const customerPortalRepositoryProvider = signedIn(
  'CustomerPortalRepository',
  async () => (await import('./portal-api.ts')).CustomerPortalApi,
  'CustomerPortalRepository is not bound',
);

/** What a customer says about a visit. */
export const customerReviewRepositoryProvider = signedIn(
  'CustomerReviewRepository',
  async () => (await import('./customer-reviews-api.ts')).CustomerReviewsApi,
);

/** Technicians as customers find them. */
export const customerWorkerRepositoryProvider = signedIn(
  'CustomerWorkerRepository',
  async () => (await import('./customer-workers-api.ts')).CustomerWorkersApi,
);

/** Converts what the phone measures into the coordinates of the maps, and knows what is there, for whoever asks. */
export const locationBackendProvider = signedIn(
  'LocationBackend',
  async () => (await import('./location-api.ts')).LocationApi,
  '位置服务尚未配置',
  { keep: true },
);

export const pushDevicesApiProvider = deferred(
  'PushDevicesApi',
  async () => (await import('./push-devices-api.ts')).PushDevicesApi,
);

/** What the platform's payment provider offers whoever wants to receive money. */
export const receivingIndustryRepositoryProvider = deferred(
  'ReceivingIndustryRepository',
  async () => (await import('./receiving-options-api.ts')).ReceivingOptionsApi,
);

/** Provinces, cities and districts; they are read by `regionRepositoryProvider`. */
export const regionCodesApiProvider = deferred(
  'RegionCodesApi',
  async () => (await import('./region-codes-api.ts')).RegionCodesApi,
);

/** Posts without the device's copies; features read them by `accountContentRepositoryProvider`. */
export const socialContentApiProvider = signedIn(
  'SocialContentApi',
  async () => (await import('./social-content-api.ts')).SocialContentApi,
);

/** What customers and the platform want to settle about a technician's orders. */
export const workerAfterSalesRepositoryProvider = signedIn(
  'WorkerAfterSalesRepository',
  async () => (await import('./worker-after-sales-api.ts')).WorkerAfterSalesApi,
);

/** On which terms the signed-in technician travels. */
export const workerCommercialPolicyRepositoryProvider = signedIn(
  'WorkerCommercialPolicyRepository',
  async () => (await import('./worker-commercial-policy-api.ts')).WorkerCommercialPolicyApi,
);

/** What the signed-in technician earns, and how it reaches them. */
export const workerFinanceRepositoryProvider = signedIn(
  'WorkerFinanceRepository',
  async () => (await import('./worker-finance-api.ts')).WorkerFinanceApi,
);

/** Orders without the device's copies; features read them by `workerOrderRepositoryProvider`. */
export const workerOrdersApiProvider = signedIn(
  'WorkerOrdersApi',
  async () => (await import('./worker-orders-api.ts')).WorkerOrdersApi,
);

/** What the platform tells technicians, and what they have to say to it. */
export const workerPortalRepositoryProvider = signedIn(
  'WorkerPortalRepository',
  async () => (await import('./portal-api.ts')).WorkerPortalApi,
  'WorkerPortalRepository is not bound',
);

/** The technician's profile and application. */
export const workerProfileRepositoryProvider = signedIn(
  'WorkerProfileRepository',
  async () => (await import('./worker-profile-api.ts')).WorkerProfileApi,
);

/** What customers write about technicians. */
export const workerReviewsRepositoryProvider = signedIn(
  'WorkerReviewsRepository',
  async () => (await import('./worker-reviews-api.ts')).WorkerReviewsApi,
);

/** When the signed-in technician can be booked, and for what. */
export const workerScheduleRepositoryProvider = signedIn(
  'WorkerScheduleRepository',
  async () => (await import('./worker-schedule-api.ts')).WorkerScheduleApi,
);

/** Where a technician takes orders, and whether they do at the moment. */
export const workerServiceAreaRepositoryProvider = signedIn(
  'WorkerServiceAreaRepository',
  async () => (await import('./worker-service-area-api.ts')).WorkerServiceAreaApi,
);

/** What all of them reach the backend by. */
export interface Backend {
  /** Makes the endpoint object of an area: `endpoint(AuthApi)`. */
  readonly endpoint: <Api>(Api: EndpointClass<Api>) => Api;
  readonly authorized: AuthorizedRunner;
}

type EndpointClass<Api> = new (client: ApiClient, apiBase: string) => Api;
type LoadClass<Api> = () => Promise<EndpointClass<Api>>;

/** The app's root binds it. */
export const backendProvider = provider<Backend | undefined>('backend', () => undefined, { keep: true });

/**
 * The operations that belong to an account, as the signed-in person calls them: without a token. Whoever still has them
 * in hand after the sign-out sends nothing more.
 */
function signedIn<Api>(
  name: string,
  load: LoadClass<Api>,
  unbound?: string,
  options: ProviderOptions = { keep: 'untilSignOut' },
): PlainProvider<SignedIn<Api>> {
  const operationsOf = (api: () => Promise<Api>, { authorized }: Backend, ref: Ref) =>
    signedInEndpoint(api, async (action) => {
      if (!ref.alive) throw new DroppedRun(`${name}: its account has signed out`);
      return authorized(action);
    });
  return area(name, load, operationsOf, options, unbound);
}

/** The operations as they are, for an area that is open to everybody or is given a token. */
function deferred<Api>(name: string, load: LoadClass<Api>): PlainProvider<Deferred<Api>> {
  return area(name, load, deferredEndpoint, { keep: true });
}

function area<Api, Operations>(
  name: string,
  load: LoadClass<Api>,
  operationsOf: (api: () => Promise<Api>, backend: Backend, ref: Ref) => Operations,
  options: ProviderOptions,
  unbound = `${name} 未配置`,
): PlainProvider<Operations> {
  fetchedAhead(load);
  const create = (ref: Ref) => {
    const backend = ref.read(backendProvider);
    if (!backend) throw new ProviderError(unbound);
    return operationsOf(async () => backend.endpoint(await load()), backend, ref);
  };
  return provider(name, create, options);
}
