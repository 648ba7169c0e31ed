import type {
  CustomerWorkersApi,
  NearbyWorkersRequest,
  ServicePlace,
  ServiceWish,
  VisitStart,
} from '#api/customer-workers-api.ts';
import type { SignedIn } from '#api/deferred-endpoint.ts';
import { port } from '#runtime/providers/index.ts';

/** Technicians as customers find them. */
export type CustomerWorkerRepository = SignedIn<CustomerWorkersApi>;

export const customerWorkerRepositoryProvider = port<CustomerWorkerRepository>('CustomerWorkerRepository');

export type CustomerWorkerSort = NearbyWorkersRequest['sort'];

/** A technician as seen from a place, which decides about the distance and whether they come at all. */
export type CustomerWorkerDetailQuery = ServicePlace & { readonly workerNo: string };

/** A visit of one technician whose time is still open. */
export type CustomerWorkerSlotQuery = ServiceWish & { readonly workerNo: string };

export type BookingWorkersQuery = ServiceWish & VisitStart & { readonly workerNo?: string };

export type BookingFareQuery = VisitStart & {
  readonly workerNo: string;
  readonly addressId: string;
  readonly travelMode: string;
};
