import { CommandRuns } from './command-runs.ts';
import type { Lasting } from './journal.ts';
import { type Lane, lane } from './lane.ts';
import type { Providers, Ref } from './ref.ts';

/** What `find` returns when it is there: what `send` would have, or true where that returns nothing. */
export type Found<Result> = undefined extends Result ? boolean : Result | undefined;

export interface CommandParts<Input, Result, Shown> {
  /** Carries it out. The id stays the same until the outcome is known. Write it first: the others get their types by it. */
  send(ref: Ref, input: Input, requestId: string): Promise<Result>;
  /**
   * What became of it, if only the answer was lost. `'again'` where sending it twice does no harm and is answered alike.
   * Nothing, or false, is no proof: it may still arrive. It may take an earlier version for this one, such as another
   * review of the same visit. An error that says `refused` is told as it is.
   */
  readonly find: 'again' | ((ref: Ref, input: NoInfer<Input>) => Promise<NoInfer<Found<Result>>>);
  /**
   * Brings up to date what shows it. After a success the run waits for it, up to 3 s, and `done` is the result, or true
   * if there is none. After a refusal, or when nobody knows, `done` is missing.
   */
  renew?(ref: Ref, input: NoInfer<Input>, done?: NoInfer<Found<Result>>): unknown;
  /** Shared by commands that exclude each other; otherwise the command has one of its own. */
  readonly lane?: Lane<Shown>;
  /**
   * The thing that takes one change at a time, and of which there may be several versions: an input that is a text, else
   * whatever the command is about.
   */
  by?(input: NoInfer<Input>): string;
  /** The loaded value as it will be: screens show it by `usePending` while this is under way. */
  pending?(value: Shown, input: NoInfer<Input>): Shown;
  /** Where `find` is `'again'`: how a later start finds out, which must send nothing by itself. */
  findLater?(ref: Ref, input: NoInfer<Input>): Promise<NoInfer<Found<Result>>>;
  /** Tells the person, who doesn't know yet, that it had been done: only a later start has found out. */
  foundLater?(ref: Ref, result: NoInfer<Result>): unknown;
  /** What a new request is known by, where that isn't just any UUID. */
  newRequestId?(input: NoInfer<Input>): string;
  /** What people read while nobody can know whether it was done; `isMissing` says that it isn't there so far. */
  readonly unclear?: string | ((input: NoInfer<Input>, isMissing: boolean) => string);
  /** All that the person asks for, if the app notes more in the input, such as the time. */
  wish?(input: NoInfer<Input>): unknown;
  /** What people read when an earlier version has arrived and counts, and this one was not sent. */
  readonly overtaken?: string;
  /**
   * A later start must know that it was sent, too: where it can be done only once, for example. `find` and `renew` then
   * get the input as JSON keeps it.
   */
  readonly lasting?: Lasting;
}

/** Something that a person starts and the backend carries out. */
export interface Command<Input, Result, Shown = unknown> {
  /**
   * Carries it out, also when its page is left meanwhile. Fails with a refusal, an `UnclearOutcome`, an `OvertakenRun`
   * or a `DroppedRun`; never because only the answer was lost.
   */
  (providers: Providers, input: Input): Promise<Result>;
  readonly lane: Lane<Shown>;
  /** With which inputs it was sent without anybody knowing yet what became of it, also before the last start. */
  unsettled(providers: Providers): Promise<readonly Input[]>;
  /** Asks what became of those, and returns what came of the ones that were done after all. */
  settle(providers: Providers): Promise<readonly Result[]>;
}

/** Any of them, to tell which one is under way. */
export interface AnyCommand extends Pick<Command<never, unknown>, 'settle'> {
  (providers: Providers, input: never): Promise<unknown>;
}

const lastingCommands = new Map<string, AnyCommand>();

/** Asks what became of whatever was sent and never answered, also before the last start. */
export async function settleCommands(providers: Providers): Promise<void> {
  await Promise.all([...lastingCommands.values()].map((command) => command.settle(providers)));
}

/**
 * Declares a change at the backend. It runs once at a time for each thing, finds out what became of it when the answer
 * was lost, and is told as failed only if it was.
 *
 * ```ts
 * const removeAddress = command('removeAddress', {
 *   send: (ref, id: string) => ref.read(addressRepository).remove(id),
 *   find: async (ref, id) => !(await ref.read(addressRepository).list()).some((address) => address.id === id),
 *   renew: (ref) => ref.refresh(addresses),
 * })
 * await removeAddress(providers, address.id)
 * useValue(removeAddress.lane(address.id)) !== undefined
 * ```
 */
export function command<Input, Result, Shown = unknown>(
  name: string,
  parts: CommandParts<Input, Result, Shown>,
): Command<Input, Result, Shown> {
  const ownLane = parts.lane ?? lane<Shown>(name);
  const runs = new CommandRuns(name, parts, ownLane, () => self);
  const self: Command<Input, Result, Shown> = Object.assign(
    (providers: Providers, input: Input) => runs.run(providers, input),
    {
      lane: ownLane,
      unsettled: (providers: Providers) => runs.unsettled(providers),
      settle: (providers: Providers) => runs.settle(providers),
    },
  );
  if (parts.lasting) lastingCommands.set(name, self);
  return self;
}
