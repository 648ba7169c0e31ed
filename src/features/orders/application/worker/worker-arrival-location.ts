import { ApiException } from '#api/client/errors.ts';
import type { WorkerArrivalLocationCheckModel } from '#api/worker-orders-models.ts';
import { DeviceLocationException } from '#core/location/device-location-exception.ts';
import { deviceLocationServiceProvider } from '#core/location/device-location-service.ts';
import { lifecycle } from '#runtime/lifecycle.ts';
import { family, Notifier, notifier } from '#runtime/providers/index.ts';
import { workerOrderRepositoryProvider } from '../../domain/worker-order-repository.ts';
import { positionOf } from './worker-position.ts';

export interface WorkerLocationCheck {
  readonly check?: WorkerArrivalLocationCheckModel | undefined;
  readonly error?: unknown;
  readonly locating: boolean;
}

interface LocationQuery {
  readonly orderId: string;
  /** The customer sees the technician's way already: its last position will do. */
  readonly shared: boolean;
}

/** How far from the door the technician is, by the backend's measure. */
export class WorkerLocationCheckController extends Notifier<WorkerLocationCheck> {
  readonly #query: LocationQuery;

  constructor(query: LocationQuery) {
    super();
    this.#query = query;
  }

  override build(): WorkerLocationCheck {
    // The person may have been to the settings, where alone some obstacles can be removed.
    const lookAgain = () => {
      if (this.state.error instanceof DeviceLocationException) void this.locate({ asks: false });
    };
    this.ref.onDispose(lifecycle.listen((state) => state === 'resumed' && lookAgain()));
    return { locating: false };
  }

  /**
   * Does nothing if the distance is known, unless `force` asks for a new position. `asks` for the permission where it's
   * missing. Failures are part of the state.
   */
  async locate({ force = false, asks = true } = {}): Promise<void> {
    const { locating, check } = this.state;
    if (locating || (check && !force)) return;
    const { ref } = this;
    const query = this.#query;
    this.state = query.shared ? { locating: true } : { ...this.state, locating: true };
    const outcome = await (force || !query.shared ? this.#measure(asks) : this.#checkShared(asks)).then(
      (check) => ({ check }),
      (error: unknown) => ({ check: this.state.check, error }),
    );
    if (ref.alive) this.state = { ...outcome, locating: false };
  }

  async #checkShared(asks: boolean) {
    try {
      return await this.#orders.checkArrivalLocation(this.#query.orderId);
    } catch (error) {
      const isMissing =
        error instanceof ApiException && error.error.code === 'ORDER_LIVE_LOCATION_UNAVAILABLE';
      if (!isMissing) throw error;
      return this.#measure(asks);
    }
  }

  async #measure(asks: boolean) {
    const { orderId } = this.#query;
    const device = this.ref.read(deviceLocationServiceProvider);
    const observation = await device.getCurrentObservationGcj02('arrivalVerification', asks);
    await this.#orders.updateLiveLocation(orderId, positionOf(observation));
    return this.#orders.checkArrivalLocation(orderId);
  }

  get #orders() {
    return this.ref.read(workerOrderRepositoryProvider);
  }
}

export const workerLocationCheckProvider = family((query: LocationQuery) =>
  notifier('workerLocationCheck', () => new WorkerLocationCheckController(query)),
);
