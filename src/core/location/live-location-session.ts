import { type Host, HostError, hostTextForPeople, type LocationFix } from '#platform/host/index.ts';
import { Broadcast } from '#runtime/broadcast.ts';
import { DeviceLocationException } from './device-location-exception.ts';
import type { DeviceLocationObservation } from './device-location-observation.ts';

const channel = 'cn.kestrafe.customer/system_location';

/** The positions of a device on its way. They go on while the app is out of sight. */
export interface LiveLocations {
  /** Calls the listener with each position until the returned function is called. */
  readonly listen: (listener: (location: DeviceLocationObservation) => void) => () => void;
  /** Settles when no more come, with the reason if it was the phone that ended them. */
  readonly ended: Promise<DeviceLocationException | undefined>;
}

interface SessionSteps {
  readonly host: Host;
  readonly id: string;
  /** Fails if the device must not be located. */
  readonly requireAccess: () => Promise<void>;
  /** Where on the map that is. */
  readonly resolve: (fix: LocationFix) => Promise<DeviceLocationObservation>;
}

/** Follows the device once, from `start` to `stop`. */
export class LiveLocationSession {
  latest?: DeviceLocationObservation;
  readonly #steps: SessionSteps;
  readonly #locations = new Broadcast<DeviceLocationObservation>();
  #end: (reason?: DeviceLocationException) => void = () => {};
  readonly #ended = new Promise<DeviceLocationException | undefined>((resolve) => {
    this.#end = resolve;
  });
  #isOver = false;
  #stopListening?: () => void;
  /** Only the newest one waits while another is looked up. */
  #nextFix?: LocationFix;
  #isResolving = false;

  constructor(steps: SessionSteps) {
    this.#steps = steps;
  }

  async start(): Promise<LiveLocations> {
    const { host, id: sessionId, requireAccess } = this.#steps;
    await requireAccess();
    this.#refuseIfOver();
    await new Promise<void>((resolve, reject) => {
      let isLocated = false;
      this.#stopListening = host.handle(channel, 'locationChanged', (event) => {
        if (event.sessionId !== sessionId) return;
        // A position proves that it has started: some phones answer much later, or never.
        isLocated = true;
        resolve();
        this.#receive(event.location);
      });
      host.invoke(channel, 'startTracking', { sessionId }).then(resolve, (error) => {
        if (isLocated && error.code === 'TIMEOUT') return;
        // It may have started all the same.
        this.stop().catch(() => undefined);
        reject(readable(error, '持续定位启动失败，请稍后重试'));
      });
    });
    this.#refuseIfOver();
    return { listen: this.#locations.listen, ended: this.#ended };
  }

  async stop(reason?: DeviceLocationException): Promise<void> {
    if (this.#isOver) return;
    this.#isOver = true;
    this.#end(reason);
    // The phone hasn't been asked yet.
    if (!this.#stopListening) return;
    this.#stopListening();
    const { host, id: sessionId } = this.#steps;
    await host.invoke(channel, 'stopTracking', { sessionId }).catch((error) => {
      throw readable(error, '停止位置共享失败');
    });
  }

  #refuseIfOver() {
    if (this.#isOver) throw new DeviceLocationException('LOCATION_CANCELLED', '位置共享已停止');
  }

  #receive(fix: LocationFix) {
    if (fix.terminal) {
      const text = hostTextForPeople(fix.errorInfo) ?? '位置共享已中断';
      void this.stop(new DeviceLocationException('LOCATION_TRACKING_STOPPED', text)).catch(() => undefined);
      return;
    }
    this.#nextFix = fix;
    if (!this.#isResolving) void this.#resolveFixes();
  }

  async #resolveFixes() {
    this.#isResolving = true;
    while (this.#nextFix) {
      const fix = this.#nextFix;
      this.#nextFix = undefined;
      // One that can't be found on the map is left out: the next one comes soon.
      const location = await this.#steps.resolve(fix).catch(() => undefined);
      if (this.#isOver) break;
      if (!location) continue;
      this.latest = location;
      this.#locations.emit(location);
    }
    this.#isResolving = false;
  }
}

const readable = (error: unknown, text: string) =>
  error instanceof HostError
    ? new DeviceLocationException(error.code, hostTextForPeople(error.message) ?? text)
    : error;
