import type { PushNotificationOpen } from '#features/push/providers.ts';
import { SerialQueue } from '#runtime/async/serial-queue.ts';

interface Opener {
  /** Whether a page may be opened now. */
  canOpen(): boolean;
  open(opening: PushNotificationOpen): Promise<void>;
}

/** Notifications that the person has tapped. Their pages open one after another, as soon as that is possible. */
export class PushOpenings {
  readonly #opener: Opener;
  readonly #runs = new SerialQueue();
  #waiting: readonly PushNotificationOpen[] = [];

  constructor(opener: Opener) {
    this.#opener = opener;
  }

  add(opening: PushNotificationOpen) {
    this.#waiting = [...this.#waiting, opening];
    this.proceed();
  }

  clear() {
    this.#waiting = [];
  }

  /** To be called whenever `canOpen` may have become true. */
  proceed() {
    void this.#runs.run(async () => {
      while (this.#opener.canOpen()) {
        const [next, ...others] = this.#waiting;
        if (!next) return;
        this.#waiting = others;
        await this.#opener.open(next).catch((error) => console.warn('A notification was not opened', error));
      }
    });
  }
}
