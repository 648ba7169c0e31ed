import type { PushNotificationOpen } from '#features/push/providers.ts';
import { SerialQueue } from '#runtime/async/serial-queue.ts';

interface Door {
  /** Whether a page may be opened now. */
  isOpen(): boolean;
  enter(opening: PushNotificationOpen): Promise<void>;
}

/** Notifications that the person has tapped. They lead to their pages one after another, once that may be. */
export class PushOpenings {
  private readonly door: Door;
  private readonly runs = new SerialQueue();
  private waiting: readonly PushNotificationOpen[] = [];

  constructor(door: Door) {
    this.door = door;
  }

  add(opening: PushNotificationOpen) {
    if (!(opening.orderId ?? opening.conversationId ?? opening.supportConversationId)) return;
    this.waiting = [...this.waiting, opening];
    this.proceed();
  }

  clear() {
    this.waiting = [];
  }

  /** To be called whenever the door may have opened. */
  proceed() {
    void this.runs.run(async () => {
      while (this.door.isOpen()) {
        const [next, ...others] = this.waiting;
        if (!next) return;
        this.waiting = others;
        await this.door.enter(next).catch((error) => console.warn('A notification was not opened', error));
      }
    });
  }
}
