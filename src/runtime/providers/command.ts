import { withWordsElsewhere } from './command-outcome.ts';
import { CommandRuns } from './command-runs.ts';
import type { Lasting } from './journal.ts';
import { type Lane, lane } from './lane.ts';
import type { Providers, Ref } from './ref.ts';

/** What `find` returns when it is there: what `send` would have, or true where that returns nothing. */
export type Found<Result> = undefined extends Result ? boolean : Result | undefined;

export interface CommandParts<Input, Result, Shown> {
  /**
   * Carries it out. `requestId` is the idempotency key: it stays the same until the outcome is known. Write `send` first:
   * the others get their types by it.
   */
  send(ref: Ref, input: Input, requestId: string): Promise<Result>;
  /**
   * Reads back what became of it, if only the answer was lost. `'again'` where the request is idempotent: sending it
   * twice does no harm and is answered alike. Nothing, or false, is no proof: it may still arrive. It may take an earlier
   * version for this one, such as another review of the same visit. Whatever came of it is no older than `since`, by the
   * backend's clock; nor does it count what was undone since. An error that says `refused` is told as it is.
   */
  readonly find:
    | 'again'
    | ((ref: Ref, input: NoInfer<Input>, since: Date) => Promise<NoInfer<Found<Result>>>);
  /**
   * What people read of its failure who have left the page, or have gone on to another one, such as a notification's: they
   * would rely on what wasn't done. They don't see any more what it is about, so the words have to say it. `false` if nobody
   * relies on it.
   */
  readonly tellsElsewhere: string | false | ((input: NoInfer<Input>) => string);
  /**
   * Invalidates, or brings up to date, what shows it. After a success the run waits for it, up to 3 s, and `done` is the
   * result, or true if there is none. After a refusal, or when nobody knows, `done` is missing.
   */
  renew?(ref: Ref, input: NoInfer<Input>, done?: NoInfer<Found<Result>>): unknown;
  /**
   * Each input is a thing of its own, such as a comment or the next step of a visit. Otherwise only one can count of all
   * that have the same `by`: the others are versions of it.
   */
  readonly separate?: true;
  /** The optimistic update: the loaded value as it will be. Screens show it by `usePending` while this is in flight. */
  pending?(value: Shown, input: NoInfer<Input>): Shown;
  /** Makes the idempotency key of a new request, where that isn't just any UUID. */
  newRequestId?(input: NoInfer<Input>): string;
  /** The error message while nobody can know whether it was done; `isMissing` says that it isn't there so far. */
  readonly unclear?: string | ((input: NoInfer<Input>, isMissing: boolean) => string);
  /**
   * What two inputs are compared by, to tell a retry from a corrected version: all that the person asks for, without what
   * the app notes in the input, such as the time. Without it the whole input is compared.
   */
  wish?(input: NoInfer<Input>): unknown;
  /**
   * Whether that is what this input asks for: `find` also sees what another phone has sent, which the journal doesn't know.
   */
  isAskedFor?(found: NoInfer<Result>, input: NoInfer<Input>): boolean;
  /** The error message of a conflict: an earlier version has arrived and counts, and this one was not sent. */
  readonly overtaken?: string;
  /** Whether a later start knows of it, too, where it must not happen twice. Then the input is plain JSON, without a `Date`. */
  readonly lasting?: Lasting;
}

/** Which lock it takes: one of those that commands share which exclude each other, or one of its own. */
type Locking<Shown, About> =
  | { readonly lane: Lane<Shown, About>; readonly by?: undefined }
  | {
      readonly lane?: undefined;
      /**
       * The key of what takes one change at a time, such as an order's id. Write the type of its argument, with no more of
       * the input than it needs: screens ask for the lane by the same. Without `by` there is one lock for the whole command.
       */
      by?(about: About): string;
    };

/** What an input has to have for the lock to be found. */
type Naming<About, Nothing = void> = [About] extends [Nothing] ? unknown : About;

/** Something that a person starts and the backend carries out. */
interface Command<Input, Result, Shown = unknown, About = void> {
  /**
   * Carries it out, also when its page is left meanwhile. Fails with a refusal, an `UnclearOutcome`, an `OvertakenRun`
   * or a `DroppedRun`; never because only the answer was lost.
   */
  (providers: Providers, input: Input): Promise<Result>;
  readonly lane: Lane<Shown, About>;
}

/** Any of them, to tell which one is under way. */
export type AnyCommand = (providers: Providers, input: never) => Promise<unknown>;

/**
 * Declares a change at the backend, elsewhere known as a mutation. It runs once at a time for each thing, finds out what
 * became of it when the answer was lost, and is told as failed only if it was.
 *
 * ```ts
 * const removeAddress = command('removeAddress', {
 *   send: (ref, id: string) => ref.read(addressRepository).remove(id),
 *   by: (id: string) => id,
 *   find: async (ref, id) => !(await ref.read(addressRepository).list()).some((address) => address.id === id),
 *   tellsElsewhere: '地址可能未删除，请返回查看',
 *   renew: (ref) => ref.refresh(addresses),
 * })
 * await removeAddress(providers, address.id)
 * useValue(removeAddress.lane(address.id)) !== undefined
 * ```
 */
export function command<Input extends Naming<About>, Result, Shown = unknown, About = void>(
  name: string,
  parts: CommandParts<Input, Result, Shown> & Locking<Shown, About>,
): Command<Input, Result, Shown, About> {
  const ownLane = parts.lane ?? lane<Shown, About>(name, parts.by);
  // Each input names its lock: `Naming` says so.
  const runs = new CommandRuns(name, parts, ownLane as Lane<Shown, unknown>, () => self);
  const self: Command<Input, Result, Shown, About> = Object.assign(
    (providers: Providers, input: Input) =>
      runs.run(providers, input).catch((error) => {
        const { tellsElsewhere: words } = parts;
        throw withWordsElsewhere(error, typeof words === 'function' ? words(input) : words);
      }),
    { lane: ownLane },
  );
  return self;
}
