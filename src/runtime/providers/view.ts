import type { Activity } from './activity.ts';
import type { Provider } from './provider.ts';
import type { Registry } from './registry.ts';
import { type Result, unwrap } from './result.ts';

/** One place on a screen that shows a value. While it is covered, it stays as it was. */
export class View<S> {
  readonly #registry: Registry;
  readonly #provider: Provider<S>;
  readonly #activity: Activity;
  #seen?: Result<S>;

  constructor(registry: Registry, provider: Provider<S>, activity: Activity) {
    this.#registry = registry;
    this.#provider = provider;
    this.#activity = activity;
    registry.of(provider).audience.expectScreen();
  }

  readonly value = (): S => {
    if (!this.#seen || this.#activity.active) this.#seen = this.#registry.of(this.#provider).screens.look();
    return unwrap(this.#seen);
  };

  /** Calls `notify` after each batch that brings a new value, and when the view is uncovered. */
  readonly subscribe = (notify: () => void): (() => void) => {
    const entry = this.#registry.of(this.#provider);
    const seat = entry.audience.join(this.#activity.active);
    entry.audience.screenArrived();
    let leaveScreen = this.#activity.active ? entry.screens.add(notify) : undefined;
    const stopFollowing = this.#activity.listen((active) => {
      if (active) {
        seat.resume();
        leaveScreen = entry.screens.add(notify);
        notify();
      } else {
        leaveScreen?.();
        seat.pause();
      }
    });
    return () => {
      stopFollowing();
      leaveScreen?.();
      seat.leave();
    };
  };
}
