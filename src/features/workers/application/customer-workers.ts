import { ApiException } from '#api/client/errors.ts';
import type { ServicePlace, ServiceWish, VisitStart } from '#api/customer-workers-api.ts';
import { customerWorkerRepositoryProvider } from '#api/endpoints.ts';
import { asyncProvider, family, type Ref } from '#runtime/providers/index.ts';
import { refreshAfterAbsence } from '#shared/application/refresh-after-absence.ts';
import { retained } from '#shared/application/retained.ts';
import { dateText } from '#shared/format/dates.ts';

/** A technician as seen from a place, which decides about the distance and whether they come at all. */
type CustomerWorkerDetailQuery = ServicePlace & { readonly workerNo: string };

/** A visit of one technician whose time is still open. */
export type CustomerWorkerSlotQuery = ServiceWish & { readonly workerNo: string };

type BookingWorkersQuery = ServiceWish & VisitStart & { readonly workerNo?: string };

type BookingFareQuery = VisitStart & {
  readonly workerNo: string;
  readonly addressId: string;
  readonly travelMode: string;
};

/** The first technicians that the platform recommends at a place. Other coordinates of a saved address load them anew. */
export const nearbyWorkersProvider = family((place: ServicePlace) =>
  asyncProvider('nearbyWorkers', (ref) => {
    refreshAfterAbsence(ref);
    const at = place.addressId ? { addressId: place.addressId } : place;
    const repository = ref.watch(customerWorkerRepositoryProvider);
    return retained(ref, repository.listNearby({ ...at, page: 1, sort: 'RECOMMENDED' }));
  }),
);

export const isWorkerNotAvailable = (error: unknown) =>
  error instanceof ApiException && error.error.code === 'CUSTOMER_WORKER_NOT_AVAILABLE';

/** A technician for a page that shows them. */
export const customerWorkerDetailProvider = family((query: CustomerWorkerDetailQuery) =>
  asyncProvider('customerWorkerDetail', (ref) => loadWorker(ref, query), {
    retry: (error) => !isWorkerNotAvailable(error),
  }),
);

/** The same for whoever is about to book. `refresh` it to know how things stand. */
export const bookableWorkerProvider = family((query: CustomerWorkerDetailQuery) =>
  asyncProvider('bookableWorker', (ref) => toTheEnd(ref, loadWorker(ref, query)), { retry: false }),
);

/**
 * When the technician can come first, if at all. A booking page names itself: what another page was told may be taken by
 * now.
 */
export const customerWorkerFirstAvailableProvider = family(
  ({ pageSession, ...visit }: CustomerWorkerSlotQuery & { readonly pageSession?: object }) =>
    asyncProvider(
      'customerWorkerFirstAvailable',
      (ref) => {
        refreshAfterAbsence(ref);
        return toTheEnd(ref, ref.watch(customerWorkerRepositoryProvider).findFirstAvailableSlot(visit));
      },
      { retry: false },
    ),
);

/** The times at which the technician can come, by day (`2027-01-31`), in the backend's order. */
export const bookingSlotsByDateProvider = family((query: CustomerWorkerSlotQuery) =>
  asyncProvider(
    'bookingSlotsByDate',
    async (ref): Promise<ReadonlyMap<string, readonly string[]>> => {
      const repository = ref.watch(customerWorkerRepositoryProvider);
      const timesByDay = new Map<string, string[]>();
      for (const { date, startTime } of await toTheEnd(ref, repository.listAvailableSlots(query))) {
        const day = dateText(date);
        timesByDay.set(day, [...(timesByDay.get(day) ?? []), startTime]);
      }
      return timesByDay;
    },
    { retry: false },
  ),
);

/** What the technician's way costs. Each opened page gets a quote of its own, and names itself for that. */
export const bookingFareEstimateProvider = family(
  ({ pageSession, ...visit }: BookingFareQuery & { readonly pageSession: object }) =>
    asyncProvider('bookingFareEstimate', (ref) =>
      ref.watch(customerWorkerRepositoryProvider).estimateFare(visit),
    ),
);

/** Who can come at a certain time; with a technician's number, whether this one can. */
export const bookingWorkersProvider = family((query: BookingWorkersQuery) =>
  asyncProvider('bookingWorkers', async (ref) => {
    const { items } = await ref.watch(customerWorkerRepositoryProvider).listAvailable(query);
    return items;
  }),
);

const loadWorker = (ref: Ref, { workerNo, ...place }: CustomerWorkerDetailQuery) =>
  ref.watch(customerWorkerRepositoryProvider).get(workerNo, place);

/** Keeps a load though its screen has left: the next one is about to ask for the result. */
async function toTheEnd<T>(ref: Ref, load: Promise<T>): Promise<T> {
  const release = ref.hold();
  try {
    return await load;
  } finally {
    release();
  }
}
