import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { DeviceLocationException } from '#core/location/device-location-exception.ts';
import type { DeviceLocationObservation } from '#core/location/device-location-observation.ts';
import type { DeviceLocationService } from '#core/location/device-location-service.ts';
import { DistanceCalculator } from '#core/location/distance-calculator.ts';
import { SerialQueue } from '#runtime/async/serial-queue.ts';
import type { WorkerOrderRepository } from '../../domain/worker-order-repository.ts';
import { positionOf } from './worker-position.ts';

type Orders = Pick<WorkerOrderRepository, 'updateLiveLocation'>;
type Device = Pick<DeviceLocationService, 'startLiveTracking' | 'stopLiveTracking'>;

/** The technician travels to the customer, or waits at the door. */
const isOnTheWay = ({ status, fulfillmentEndedAt }: FulfillmentOrderModel) =>
  ['EN_ROUTE', 'ARRIVED'].includes(status) && !fulfillmentEndedAt;

/** Shows the way of this phone to the customer of one order at a time. */
export class WorkerLiveLocationCoordinator {
  readonly #orders: Orders;
  readonly #device: Device;
  readonly #updates = new SerialQueue();
  /** The order whose customer should see the way. */
  #target?: string | undefined;
  #shared?: SharedWay | undefined;
  #isDisposed = false;

  constructor(orders: Orders, device: Device) {
    this.#orders = orders;
    this.#device = device;
  }

  /** From now on the customer of the first order that is on its way sees where the technician is. */
  async sync(orders: readonly FulfillmentOrderModel[]): Promise<void> {
    if (this.#isDisposed) return;
    this.#target = orders.find(isOnTheWay)?.id;
    // One change after another: the phone follows the device for one order only.
    await this.#updates.run(() => this.#update()).catch(report);
  }

  async dispose(): Promise<void> {
    const end = this.sync([]);
    this.#isDisposed = true;
    await end;
  }

  async #update() {
    const orderId = this.#target;
    if (this.#shared?.orderId === orderId) return;
    if (this.#shared) {
      this.#shared.end();
      this.#shared = undefined;
      // The next customer waits for the technician, too.
      await this.#device.stopLiveTracking().catch(report);
    }
    if (orderId === undefined) return;
    const { listen, ended } = await this.#device.startLiveTracking();
    // The next update starts again for the order that counts by now.
    if (this.#target !== orderId) return this.#device.stopLiveTracking();
    const way = new SharedWay(orderId, this.#orders);
    this.#shared = way;
    const stopListening = listen((location) => way.add(location));
    void ended.then(() => {
      stopListening();
      if (this.#shared === way) this.#shared = undefined;
    });
  }
}

const report = (error: unknown) =>
  console.info(
    '履约位置共享暂不可用',
    error instanceof DeviceLocationException ? error.code : Object(error).constructor.name,
  );

/** Sends those positions of a way that show the customer something new, the newest only. */
class SharedWay {
  readonly orderId: string;
  readonly #orders: Orders;
  #lastSent?: DeviceLocationObservation;
  #next?: DeviceLocationObservation | undefined;
  #isSending = false;
  #isOver = false;

  constructor(orderId: string, orders: Orders) {
    this.orderId = orderId;
    this.#orders = orders;
  }

  add(location: DeviceLocationObservation) {
    if (this.#isOver || !this.#isWorthSending(location)) return;
    this.#next = location;
    if (!this.#isSending) void this.#send();
  }

  end() {
    this.#isOver = true;
  }

  #isWorthSending({ location, locationAcquiredAt }: DeviceLocationObservation) {
    if (!this.#lastSent) return true;
    const seconds = (locationAcquiredAt.getTime() - this.#lastSent.locationAcquiredAt.getTime()) / 1000;
    if (seconds < 10) return false;
    return seconds >= 60 || DistanceCalculator.between(this.#lastSent.location, location) >= 25;
  }

  async #send() {
    this.#isSending = true;
    while (this.#next && !this.#isOver) {
      const location = this.#next;
      this.#next = undefined;
      try {
        await this.#orders.updateLiveLocation(this.orderId, positionOf(location));
        this.#lastSent = location;
      } catch {
        // The next position takes its place.
      }
    }
    this.#isSending = false;
  }
}
