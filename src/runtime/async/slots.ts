/**
 * A semaphore: runs a limited number of actions at a time. Those that can't wait go first.
 *
 * ```ts
 * const slots = new Slots(4);
 * await Promise.all(chats.map((chat) => slots.run(() => pull(chat), chat.isOpen)));
 * ```
 */
export class Slots {
  #free: number;
  readonly #urgent: (() => void)[] = [];
  readonly #others: (() => void)[] = [];

  constructor(count: number) {
    this.#free = count;
  }

  async run<T>(action: () => Promise<T>, isUrgent = false): Promise<T> {
    if (this.#free > 0) this.#free -= 1;
    else await new Promise<void>((resolve) => (isUrgent ? this.#urgent : this.#others).push(resolve));
    try {
      return await action();
    } finally {
      const next = this.#urgent.shift() ?? this.#others.shift();
      // It stays taken when it goes from hand to hand.
      if (next) next();
      else this.#free += 1;
    }
  }
}
