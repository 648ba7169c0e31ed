import {
  CustomerDrivingRouteModel,
  CustomerWorkerAvailableSlotModel,
  CustomerWorkerModel,
  CustomerWorkerPageModel,
  FareEstimateModel,
  FollowedWorkerPageModel,
  ViewedWorkerPageModel,
} from './customer-workers-models.ts';
import { type AccessToken, Endpoint, nothing, path, shortTimeoutMs } from './endpoint.ts';
import { itemsOf, list, mapped, optional, property, record, text } from './json/index.ts';

/** Where the technician is wanted: at a saved address, at a position, or at both. */
export interface ServicePlace {
  readonly addressId?: string;
  readonly latitude?: number;
  readonly longitude?: number;
}

export interface NearbyWorkersRequest extends ServicePlace {
  readonly page: number;
  readonly keyword?: string;
  readonly serviceItemId?: string;
  readonly sort: 'RECOMMENDED' | 'DISTANCE' | 'RATING';
  readonly gender?: string;
  readonly maxDistanceMeters?: number;
  readonly minRating?: number;
  readonly minBirthYear?: number;
  readonly maxBirthYear?: number;
}

/** A service at a saved address, so many units of it. */
export type ServiceWish = {
  readonly serviceItemId: string;
  readonly addressId: string;
  readonly quantity: number;
};

/** When a visit begins: `2027-01-31`, and the time of day as the backend offered it. */
export type VisitStart = { readonly date: string; readonly startTime: string };

const drivingRoutes = mapped(
  itemsOf(record({ workerNo: text, route: optional(CustomerDrivingRouteModel) })),
  (items) => new Map(items.map(({ workerNo, route }) => [workerNo, route])),
);

const pageSize = 20;

/** Technicians as customers find them. Each is addressed by their number. */
export class CustomerWorkersApi extends Endpoint {
  protected override readonly timeoutMs = shortTimeoutMs;

  listNearby(accessToken: AccessToken, request: NearbyWorkersRequest) {
    const { page, keyword, serviceItemId, sort, gender } = request;
    const { maxDistanceMeters, minRating, minBirthYear, maxBirthYear } = request;
    return this.call('GET', path`/customer/workers/nearby`, CustomerWorkerPageModel, {
      accessToken,
      query: {
        ...placeQuery(request),
        page,
        pageSize,
        keyword,
        serviceItemId,
        sort,
        availability: 'ALL',
        gender,
        maxDistanceMeters,
        minRating: decimal(minRating),
        minBirthYear,
        maxBirthYear,
      },
    });
  }

  /** Who can come at this time; with a technician's number, whether this one can. */
  listAvailable(accessToken: AccessToken, wish: ServiceWish & VisitStart & { readonly workerNo?: string }) {
    return this.call('GET', path`/customer/workers/available`, CustomerWorkerPageModel, {
      accessToken,
      query: { ...wish, page: 1, pageSize },
    });
  }

  get(accessToken: AccessToken, workerNo: string, place: ServicePlace = {}) {
    return this.call('GET', path`/customer/workers/${workerNo}`, CustomerWorkerModel, {
      accessToken,
      query: placeQuery(place),
    });
  }

  /** The customer has opened the technician's page. */
  recordView(accessToken: AccessToken, workerNo: string) {
    return this.call('POST', path`/customer/workers/${workerNo}/view`, nothing, { accessToken });
  }

  findFirstAvailableSlot(accessToken: AccessToken, wish: ServiceWish & { readonly workerNo: string }) {
    return this.call(
      'GET',
      path`/customer/workers/first-available-slot`,
      property('slot', optional(CustomerWorkerAvailableSlotModel)),
      { accessToken, query: wish },
    );
  }

  listAvailableSlots(accessToken: AccessToken, wish: ServiceWish & { readonly workerNo: string }) {
    return this.call(
      'GET',
      path`/customer/workers/available-slots`,
      property('slots', list(CustomerWorkerAvailableSlotModel)),
      { accessToken, query: wish },
    );
  }

  /** What the technician's way to the address costs at that time. */
  estimateFare(
    accessToken: AccessToken,
    visit: VisitStart & {
      readonly workerNo: string;
      readonly addressId: string;
      readonly travelMode: string;
    },
  ) {
    return this.call('GET', path`/customer/workers/fare-estimate`, FareEstimateModel, {
      accessToken,
      query: visit,
    });
  }

  /** The way from one place to each technician, by their number. There may be none to some of them. */
  estimateDrivingRoutes(
    accessToken: AccessToken,
    workerNos: readonly string[],
    { latitude, longitude }: { readonly latitude: number; readonly longitude: number },
  ) {
    return this.call('POST', path`/customer/workers/driving-routes`, drivingRoutes, {
      accessToken,
      body: { workerNos, latitude, longitude },
    });
  }

  listFollowing(accessToken: AccessToken, page: number, place: ServicePlace = {}) {
    return this.call('GET', path`/customer/workers/following`, FollowedWorkerPageModel, {
      accessToken,
      query: { ...placeQuery(place), page, pageSize },
    });
  }

  listViewHistory(accessToken: AccessToken, page: number, place: ServicePlace = {}) {
    return this.call('GET', path`/customer/workers/view-history`, ViewedWorkerPageModel, {
      accessToken,
      query: { ...placeQuery(place), page, pageSize },
    });
  }

  deleteViewHistory(accessToken: AccessToken, workerNo: string) {
    return this.call('DELETE', path`/customer/workers/view-history/${workerNo}`, nothing, { accessToken });
  }

  clearViewHistory(accessToken: AccessToken) {
    return this.call('DELETE', path`/customer/workers/view-history`, nothing, { accessToken });
  }
}

const placeQuery = ({ addressId, latitude, longitude }: ServicePlace) => ({
  addressId,
  latitude: decimal(latitude),
  longitude: decimal(longitude),
});

/** The backend expects a point in these numbers: 4 is sent as 4.0. */
const decimal = (value: number | undefined) => (Number.isInteger(value) ? `${value}.0` : value);
