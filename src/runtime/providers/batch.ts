import type { AnyEntry } from './entry.ts';
import { ProviderError } from './provider-error.ts';
import type { Registry } from './registry.ts';
import { runSoon } from './schedule.ts';

const mostRefreshes = 10_000;

/** Collects what happened to values, and sees to all of it at once: rebuilds them, notifies screens, disposes them. */
export class Batch {
  readonly #registry: Registry;
  readonly #outdated = new Set<AnyEntry>();
  readonly #changed = new Set<AnyEntry>();
  #unneeded = new Set<AnyEntry>();
  /** Unneeded already when the last batch was shown, and not taken up by what was drawn then. */
  #leaving = new Set<AnyEntry>();
  #cancel?: () => void;

  constructor(registry: Registry) {
    this.#registry = registry;
  }

  /** Has an outdated value rebuilt. */
  refresh(entry: AnyEntry) {
    this.#outdated.add(entry);
    this.#schedule();
  }

  /** Has the screens notified of a change. */
  show(entry: AnyEntry) {
    this.#changed.add(entry);
    this.#schedule();
  }

  /** Lets a value go after the next batch is drawn, if nobody needs it by then. */
  release(entry: AnyEntry) {
    // Somebody has had it in hand since it was to go: the next one gets the whole time again to take it up.
    this.#leaving.delete(entry);
    this.#unneeded.add(entry);
    this.#schedule();
  }

  flush() {
    this.#refreshAll();
    const changed = [...this.#changed].filter((entry) => entry.screens.watching);
    this.#changed.clear();
    // First all values, then the notifications: whoever renders now sees the whole batch.
    for (const entry of changed) entry.screens.renew();
    for (const entry of changed) entry.screens.notify();
  }

  /** Forgets what waits: all values are gone. */
  stop() {
    this.#cancel?.();
    this.#outdated.clear();
    this.#changed.clear();
  }

  #schedule() {
    this.#cancel ??= runSoon(() => this.#run());
  }

  #run() {
    // React renders what it was notified of only when this task has ended. The next batch has to come after that, for
    // it disposes what no render has taken up.
    queueMicrotask(() => {
      this.#cancel = undefined;
      if (this.#hasWork) this.#schedule();
    });
    this.#releaseAll();
    this.flush();
  }

  get #hasWork() {
    return [this.#outdated, this.#changed, this.#unneeded, this.#leaving].some(({ size }) => size > 0);
  }

  #releaseAll() {
    const leaving = this.#leaving;
    this.#leaving = this.#unneeded;
    // What only a released value needed goes along: it joins the set while that is walked through.
    this.#unneeded = leaving;
    for (const entry of leaving) {
      // Out at once, so that it can join again: perhaps only a later one still needs it.
      leaving.delete(entry);
      if (entry.unneeded) entry.release();
    }
  }

  #refreshAll() {
    let refreshes = 0;
    // Grows while it is walked through.
    for (const entry of this.#outdated) {
      this.#outdated.delete(entry);
      if (!entry.audience.eager) continue;
      refreshes += 1;
      if (refreshes > mostRefreshes) return this.#giveUp(entry);
      entry.refresh();
    }
  }

  #giveUp(entry: AnyEntry) {
    this.#outdated.clear();
    this.#registry.attempt(() => {
      throw new ProviderError(`${entry.provider.name} keeps changing what it was made from`);
    });
  }
}
