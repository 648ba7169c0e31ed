import type { AnyCommand } from './command.ts';
import { LaneTaken } from './command-outcome.ts';
import { family } from './family.ts';
import { Notifier } from './notifier.ts';
import { type NotifierProvider, notifier } from './provider.ts';

/** What is being changed at this moment. */
export interface UnderWay<Shown = unknown> {
  /** To tell the commands of one lane apart; nothing for what isn't one. */
  readonly command?: AnyCommand;
  readonly input?: unknown;
  /** A loaded value as it will be once this is done. */
  over(value: Shown): Shown;
}

/** The place in which one thing is changed, by one command at a time. Its state is what is under way. */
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

  /** Returns how to leave again; nothing if the lane is taken. */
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

/** The lane of each thing, by what the commands' `by` calls it. */
export type Lane<Shown = unknown> = (key?: string) => NotifierProvider<LaneController<Shown>>;

/**
 * A lane for commands that exclude each other. Screens watch it, notifiers read it: whatever watches one is rebuilt in
 * the middle of a run.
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
