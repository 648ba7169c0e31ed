import type { AnyCommand } from './command.ts';
import { LaneTaken } from './command-outcome.ts';
import { family } from './family.ts';
import { Notifier } from './notifier.ts';
import { type NotifierProvider, notifier } from './provider.ts';

/** The change that is in flight. */
export interface UnderWay<Shown = unknown> {
  /** To tell the commands of one lane apart; nothing for what isn't one. */
  readonly command?: AnyCommand;
  readonly input?: unknown;
  /** The optimistic update: a loaded value as it will be once this is done. */
  over(value: Shown): Shown;
}

/** The lock of one thing, which one command at a time may change. Its state is the change in flight, if there is one. */
export class LaneController<Shown> extends Notifier<UnderWay<Shown> | undefined> {
  build(): UnderWay<Shown> | undefined {
    return undefined;
  }

  /**
   * For what excludes the lane's commands without being one, such as a payment in another app. Fails with a `LaneTaken`
   * if it is.
   */
  async run<T>(action: () => Promise<T>): Promise<T> {
    const leave = this.enter({ over: (value) => value });
    if (!leave) throw new LaneTaken('Another change is under way');
    try {
      return await action();
    } finally {
      leave();
    }
  }

  /** Locks it, and returns how to unlock it again; nothing if it is locked already. Nobody waits in a queue. */
  enter(step: UnderWay<Shown>): (() => void) | undefined {
    if (this.state) return undefined;
    const release = this.ref.hold();
    this.state = step;
    return () => {
      this.state = undefined;
      release();
    };
  }
}

/** The lock of each thing, by the key that the commands' `by` returns. */
export type Lane<Shown = unknown> = (key?: string) => NotifierProvider<LaneController<Shown>>;

/**
 * Locks for commands that exclude each other, one for each thing. Screens watch them to show what is in flight. Notifiers
 * only read them: whatever watches one is rebuilt in the middle of a run.
 *
 * ```ts
 * const orderChanges = lane('orderChanges')
 * useValue(orderChanges(order.id))?.command === acceptOrder
 * ```
 */
export function lane<Shown = unknown>(name: string): Lane<Shown> {
  const members = family((_key: string) => notifier(name, () => new LaneController<Shown>()));
  return (key = '') => members(key);
}
