import { Broadcast } from '#runtime/broadcast.ts';

/** Some people set their phone a few minutes ahead. With more, something older could be taken for what was just sent. */
const mostAheadMs = 10 * 60 * 1000;

/**
 * The backend's time, as of its latest answer. Deadlines that the backend set are measured by it, since
 * the clock of a phone may be wrong. Until the first answer it is the device's own time.
 */
export class ServerClock {
  static readonly instance = new ServerClock();

  #latest?: { serverTime: number; wayMs: number; at: number };
  readonly #synchronizations = new Broadcast();
  /** Calls the listener after each synchronisation, which may also turn the clock back. */
  readonly subscribe = this.#synchronizations.listen;

  now() {
    return this.#latest ? new Date(this.earliest().getTime() + this.#latest.wayMs) : new Date();
  }

  /** Never ahead of the backend, as `now` may be by seconds on a slow network: what is done from here on is no older. */
  earliest() {
    if (!this.#latest) return new Date(Date.now() - mostAheadMs);
    return new Date(this.#latest.serverTime + performance.now() - this.#latest.at);
  }

  synchronize(serverDate: Date, roundTripMs: number) {
    if (roundTripMs < 0 || roundTripMs > 10_000) return;
    this.#latest = { serverTime: serverDate.getTime(), wayMs: roundTripMs / 2, at: performance.now() };
    this.#synchronizations.emit();
  }
}

/** Whether the backend did something at this time or later, which it tells in whole seconds. */
export const isSince = (start: Date, time: Date) => time.getTime() >= start.getTime() - 2_000;
