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
class LaneController<Shown> extends Notifier<UnderWay<Shown> | undefined> {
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

/** The locks of some commands, one for each thing that `About` names. Without it there is a single one. */
export interface Lane<Shown = unknown, About = void> {
  (about: About): NotifierProvider<LaneController<Shown>>;
  /** The key of the thing: commands find their lock by the same one as the screens that watch it. */
  readonly keyOf: (about: About) => string;
}

/**
 * Locks for commands that exclude each other, one for each thing that `by` tells apart. Screens watch them to show what is
 * in flight. Notifiers only read them: whatever watches one is rebuilt in the middle of a run.
 *
 * ```ts
 * const orderChanges = lane('orderChanges', ({ orderId }: { readonly orderId: string }) => orderId)
 * useValue(orderChanges({ orderId: order.id }))?.command === acceptOrder
 * ```
 */
export function lane<Shown = unknown, About = void>(
  name: string,
  by: (about: About) => string = () => '',
): Lane<Shown, About> {
  const locks = family((_key: string) => notifier(name, () => new LaneController<Shown>()));
  return Object.assign((about: About) => locks(by(about)), { keyOf: by });
}
