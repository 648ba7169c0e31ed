/*
 * Turns single questions for a driving route into shared requests. `estimate` first looks among
 * the remembered routes; a new question joins the open batch of its place, which is sent after a
 * short gathering time, and each caller picks its own technician out of the common answer. The
 * loader is kept until sign-out, so the pages that ask through the provider share its routes and
 * batches.
 */
import { ApiResponseException } from '#api/client/errors.ts';
import type { CustomerWorkersApi } from '#api/customer-workers-api.ts';
import type { CustomerDrivingRouteModel } from '#api/customer-workers-models.ts';
import type { SignedIn } from '#api/deferred-endpoint.ts';
import { customerWorkerRepositoryProvider } from '#api/endpoints.ts';
import { asyncProvider, family, provider } from '#runtime/providers/index.ts';

const freshMs = 300_000;
const mostRoutes = 256;
const mostPerRequest = 20;

/** While a list is scrolled, one technician after another comes into view. */
const untilMoreHaveCome = () => new Promise<void>((resolve) => setTimeout(resolve, 100));

/** The way of a technician to a place. */
export interface CustomerWorkerDrivingRouteQuery {
  readonly workerNo: string;
  readonly latitude: number;
  readonly longitude: number;
}

interface Batch {
  /**
   * Still grows while the batch gathers; the request is handed this same array once that is over.
   */
  readonly workerNos: string[];
  readonly routes: ReturnType<SignedIn<CustomerWorkersApi>['estimateDrivingRoutes']>;
}

/** Asks for the routes of many technicians at once, and remembers the answers for five minutes. */
export class CustomerWorkerRouteLoader {
  readonly #repository: Pick<SignedIn<CustomerWorkersApi>, 'estimateDrivingRoutes'>;
  readonly #gather: () => Promise<void>;
  /** The least recently used first. A route on its way doesn't age. */
  readonly #routes = new Map<
    string,
    { readonly route: Promise<CustomerDrivingRouteModel>; answeredAt: number }
  >();
  /** What is asked next, by place. */
  readonly #batches = new Map<string, Batch>();

  constructor(
    repository: Pick<SignedIn<CustomerWorkersApi>, 'estimateDrivingRoutes'>,
    gather: () => Promise<void> = untilMoreHaveCome,
  ) {
    this.#repository = repository;
    this.#gather = gather;
  }

  /** Fails if there is no road. */
  estimate(query: CustomerWorkerDrivingRouteQuery): Promise<CustomerDrivingRouteModel> {
    const key = [query.latitude, query.longitude, query.workerNo].join();
    const known = this.#routes.get(key);
    // For a route on its way `answeredAt` is `Infinity`, so the difference is `-Infinity` and
    // counts as fresh. Later callers thus wait for the same promise.
    const isFresh = known && Date.now() - known.answeredAt < freshMs;
    const entry = isFresh ? known : { route: this.#ask(query), answeredAt: Infinity };
    // Setting an existing key would leave it at its old position in the map; deleting it first
    // moves it to the end, as the most recently used.
    this.#routes.delete(key);
    this.#routes.set(key, entry);
    if (entry !== known) {
      entry.route.then(
        () => {
          entry.answeredAt = Date.now();
        },
        () => {
          // The entry may have been pushed out and asked for anew meanwhile; the comparison keeps
          // an old failure from removing its successor.
          if (this.#routes.get(key) === entry) this.#routes.delete(key);
        },
      );
      const [oldest] = this.#routes.keys();
      // One entry at most is added per call, so removing one is enough. Whoever awaits the removed
      // route still gets its answer.
      if (this.#routes.size > mostRoutes && oldest !== undefined) this.#routes.delete(oldest);
    }
    return entry.route;
  }

  async #ask({ workerNo, ...place }: CustomerWorkerDrivingRouteQuery) {
    const batch = this.#batchFor(place);
    // Runs before the first `await`, hence within the call to `estimate`, while the batch is still
    // open.
    batch.workerNos.push(workerNo);
    const route = (await batch.routes).get(workerNo);
    // Fails for this technician alone; the others in the batch keep their routes.
    if (!route) throw new ApiResponseException('驾车路线暂时无法查询');
    return route;
  }

  #batchFor(place: { readonly latitude: number; readonly longitude: number }): Batch {
    const key = [place.latitude, place.longitude].join();
    const open = this.#batches.get(key);
    // A full batch stays due to be sent, but the 21st technician opens another in its place.
    if (open && open.workerNos.length < mostPerRequest) return open;
    const workerNos: string[] = [];
    const batch: Batch = {
      workerNos,
      routes: this.#gather().then(() => {
        // Closes the batch before it is sent, so nobody joins too late. A full one may already
        // have been replaced under this key, and its successor has to stay.
        if (this.#batches.get(key) === batch) this.#batches.delete(key);
        return this.#repository.estimateDrivingRoutes(workerNos, place);
      }),
    };
    this.#batches.set(key, batch);
    return batch;
  }
}

const customerWorkerRouteLoaderProvider = provider(
  'customerWorkerRouteLoader',
  (ref) => new CustomerWorkerRouteLoader(ref.read(customerWorkerRepositoryProvider)),
  { keep: 'untilSignOut' },
);

export const customerWorkerDrivingRouteProvider = family((query: CustomerWorkerDrivingRouteQuery) =>
  asyncProvider('customerWorkerDrivingRoute', (ref) =>
    ref.read(customerWorkerRouteLoaderProvider).estimate(query),
  ),
);
