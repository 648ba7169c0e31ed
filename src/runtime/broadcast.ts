import { reportUncaught } from '#platform/report-uncaught.ts';

/**
 * An event emitter for one kind of event: passes each value on to everybody who listens at that moment. A listener that
 * fails stops no other. What a listener emits itself follows when all have got the value before.
 *
 * ```ts
 * readonly #changes = new Broadcast<Mode>();
 * readonly listen = this.#changes.listen;
 * #become(mode: Mode) { this.#changes.emit(mode) }
 * ```
 */
export class Broadcast<Value = void> {
  readonly #report: (error: unknown) => void;
  readonly #listeners = new Set<{ readonly call: (value: Value) => void }>();
  #underWay: Value[] = [];

  /** `report` gets what listeners throw. */
  constructor(report = reportUncaught) {
    this.#report = report;
  }

  get hasListeners() {
    return this.#listeners.size > 0;
  }

  /** Returns how to stop listening. */
  readonly listen = (call: (value: Value) => void): (() => void) => {
    // An object of its own: the same function may listen twice.
    const listener = { call };
    this.#listeners.add(listener);
    return () => {
      this.#listeners.delete(listener);
    };
  };

  readonly emit = (value: Value): void => {
    this.#underWay.push(value);
    // A listener emits this one while the others still wait for the last: it is passed on below.
    if (this.#underWay.length > 1) return;
    for (const next of this.#underWay) this.#pass(next);
    this.#underWay = [];
  };

  #pass(value: Value) {
    for (const listener of [...this.#listeners]) {
      // An earlier listener may have removed this one.
      if (!this.#listeners.has(listener)) continue;
      try {
        listener.call(value);
      } catch (error) {
        this.#report(error);
      }
    }
  }
}
