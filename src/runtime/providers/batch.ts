import type { AnyElement } from './element.ts';
import { ProviderError } from './provider-error.ts';
import { runSoon } from './schedule.ts';

const mostRefreshes = 10_000;

/** Collects what happened to values, and sees to all of it at once: makes them anew, tells screens, lets them go. */
export class Batch {
  readonly #report: (error: unknown) => void;
  readonly #outdated = new Set<AnyElement>();
  readonly #changed = new Set<AnyElement>();
  #unneeded = new Set<AnyElement>();
  /** Unneeded already when the last batch was told, and not taken up by what was drawn then. */
  #leaving = new Set<AnyElement>();
  #cancel?: () => void;

  constructor(report: (error: unknown) => void) {
    this.#report = report;
  }

  /** Has an outdated value made anew. */
  refresh(element: AnyElement) {
    this.#outdated.add(element);
    this.#schedule();
  }

  /** Has the screens told of a change. */
  show(element: AnyElement) {
    this.#changed.add(element);
    this.#schedule();
  }

  /** Lets a value go after the next batch is drawn, if nobody needs it by then. */
  release(element: AnyElement) {
    this.#unneeded.add(element);
    this.#schedule();
  }

  flush() {
    this.#refreshAll();
    const changed = [...this.#changed];
    this.#changed.clear();
    // First all, then the telling: whoever renders now sees the whole batch.
    for (const element of changed) element.show();
    for (const element of changed) element.screens.tell();
  }

  cancel() {
    this.#cancel?.();
    this.#cancel = undefined;
  }

  #schedule() {
    this.#cancel ??= runSoon(() => this.#run());
  }

  #run() {
    this.#cancel = undefined;
    this.#releaseAll();
    this.flush();
    if (this.#leaving.size > 0) this.#schedule();
  }

  #releaseAll() {
    const leaving = this.#leaving;
    this.#leaving = this.#unneeded;
    // What only a released value needed goes along: it joins the set while that is walked through.
    this.#unneeded = leaving;
    for (const element of leaving) if (element.unneeded) element.release();
    this.#unneeded = new Set();
  }

  #refreshAll() {
    let refreshes = 0;
    // Grows while it is walked through.
    for (const element of this.#outdated) {
      this.#outdated.delete(element);
      if (!element.audience.eager) continue;
      refreshes += 1;
      if (refreshes > mostRefreshes) return this.#giveUp(element);
      element.refresh();
    }
  }

  #giveUp(element: AnyElement) {
    this.#outdated.clear();
    this.#report(new ProviderError(`${element.provider.name} keeps changing what it was made from`));
  }
}
