import { DroppedRun, effectOf, UnclearOutcome } from './command-outcome.ts';
import { valueKey } from './identity.ts';
import { asStored, type Journal, journalProvider, type Lasting, type Sent } from './journal.ts';
import { type Lane, lane } from './lane.ts';
import type { Providers, Ref } from './ref.ts';

/** What `find` returns when it is there: what `send` would have, or true where that returns nothing. */
type Found<Result> = undefined extends Result ? boolean : Result | undefined;

interface CommandParts<Input, Result, Shown> {
  /** Carries it out. The id stays the same until the outcome is known. It stands first: the others take their types from it. */
  send(ref: Ref, input: Input, requestId: string): Promise<Result>;
  /**
   * What became of it, if only the answer was lost. `'again'` where sending it twice does no harm and is answered alike.
   * Nothing, or false, is no proof: it may still arrive. An error that says `refused` is told as it is.
   */
  readonly find:
    | 'again'
    | ((ref: Ref, input: NoInfer<Input>, requestId: string) => Promise<NoInfer<Found<Result>>>);
  /**
   * Brings up to date what shows it. After a success the run waits for it, and `done` is the result, or true if there is
   * none. After a refusal, or when nobody knows, `done` is missing.
   */
  renew?(ref: Ref, input: NoInfer<Input>, done?: NoInfer<Found<Result>>): unknown;
  /** Shared by commands that exclude each other; otherwise the command has one of its own. */
  readonly lane?: Lane<Shown>;
  /** The thing that takes one change at a time: an input that is a text, else whatever the command is about. */
  by?(input: NoInfer<Input>): string;
  /** The loaded value as it will be: screens show it by `usePending` while this is under way. */
  pending?(value: Shown, input: NoInfer<Input>): Shown;
  /** Where `find` is `'again'`: how a later start finds out, which must send nothing by itself. */
  findLater?(ref: Ref, input: NoInfer<Input>): Promise<NoInfer<Found<Result>>>;
  /** Tells the person, who doesn't know yet, that it had been done: only a later start has found out. */
  foundLater?(ref: Ref, result: NoInfer<Result>): unknown;
  /** Makes an id, where the backend wants another form than a UUID. */
  newRequestId?(): string;
  /** What people read while nobody can know whether it was done; `isMissing` says that it isn't there so far. */
  readonly unclear?: string | ((input: NoInfer<Input>, isMissing: boolean) => string);
  /** What two tries of the same thing have in common, if that isn't all of the input. */
  wish?(input: NoInfer<Input>): unknown;
  /** A later start must know that it was sent, too. `find` and `renew` then get the input as JSON keeps it. */
  readonly lasting?: Lasting;
}

/** Something that a person starts and the backend carries out. */
export interface Command<Input, Result, Shown = unknown> {
  /**
   * Carries it out, also when its page is left meanwhile. Fails with a refusal, an `UnclearOutcome` or a `DroppedRun`;
   * never because only the answer was lost.
   */
  (providers: Providers, input: Input): Promise<Result>;
  readonly lane: Lane<Shown>;
  /** With which inputs it was sent without anybody knowing yet what became of it, also before the last start. */
  unsettled(providers: Providers): Promise<readonly Input[]>;
  /** Asks what became of those, and returns what came of the ones that were done after all. */
  settle(providers: Providers): Promise<readonly Result[]>;
}

/** Any of them, to tell which one is under way. */
export type AnyCommand = Pick<Command<never, unknown>, 'settle'>;

/** After that a request can't arrive any more: what isn't there by then was never done. */
const longestFlightMs = 10 * 60 * 1000;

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
  const laneOf = (input: Input) => ownLane(parts.by?.(input) ?? (typeof input === 'string' ? input : ''));
  const { lasting = false } = parts;

  async function run(providers: Providers, input: Input): Promise<Result> {
    const journal = providers.read(journalProvider);
    const leave = enter(journal, input);
    if (!leave) throw new DroppedRun(`${name}: another change is under way`);
    try {
      const result = await carryOut(journal, input);
      if (journal.ref.alive) return result;
    } catch (error) {
      // A refusal often means that things aren't as they were shown.
      if (effectOf(error) !== 'none') void renew(journal, input);
      if (journal.ref.alive) throw error;
    } finally {
      leave();
    }
    throw new DroppedRun(`${name}: its account has signed out`);
  }

  const enter = ({ ref }: Journal, input: Input) =>
    ref.notifier(laneOf(input)).enter({
      command: self,
      input,
      over: (value) => (parts.pending ? parts.pending(value, input) : value),
    });

  async function carryOut(journal: Journal, input: Input): Promise<Result> {
    if (lasting) await journal.open(lasting);
    const noted = lasting ? (asStored(input) as Input) : input;
    const wish = valueKey(parts.wish ? parts.wish(noted) : noted);
    const earlier = journal.of(name).find((sent) => sent.wish === wish);
    if (earlier && parts.find !== 'again') {
      const done = await find(journal, earlier).catch((cause) => {
        throw effectOf(cause) === 'refused' ? cause : unclearOutcome(input, cause);
      });
      if (done) return finish(journal, earlier, done.result);
    }
    const requestId = earlier?.requestId ?? parts.newRequestId?.() ?? crypto.randomUUID();
    const sent: Sent = { command: name, wish, input: noted, requestId, sentAt: Date.now(), lasting };
    const stored = journal.add(sent);
    if (stored) await stored;
    let result: Result;
    try {
      result = await parts.send(journal.ref, input, requestId);
    } catch (error) {
      result = await findAfter(error, journal, sent, earlier !== undefined);
    }
    return finish(journal, sent, result);
  }

  /** The result after all, although the request has failed. */
  async function findAfter(
    error: unknown,
    journal: Journal,
    sent: Sent,
    isRepeated: boolean,
  ): Promise<Result> {
    const effect = effectOf(error);
    // What can be sent again is answered alike, so a refusal holds for all tries. Others may come from the first one.
    const isRefused = effect === 'refused' || (effect === 'earlier' && parts.find === 'again');
    const isDecided = isRefused && (!isRepeated || parts.find === 'again');
    if (isDecided || (effect !== 'unknown' && !isRepeated)) journal.remove(sent);
    if (isDecided || effect === 'none') throw error;
    try {
      const done = await find(journal, sent);
      if (done) return done.result;
    } catch (cause) {
      if (parts.find === 'again' && effectOf(cause) !== 'unknown') {
        return findAfter(cause, journal, sent, true);
      }
      if (effectOf(cause) === 'refused') throw cause;
      if (effect === 'unknown' || isRepeated) throw unclearOutcome(sent.input as Input, cause);
    }
    throw effect === 'unknown' ? unclearOutcome(sent.input as Input, error, true) : error;
  }

  function unclearOutcome(input: Input, cause: unknown, isMissing = false) {
    const { unclear } = parts;
    const message = typeof unclear === 'function' ? unclear(input, isMissing) : unclear;
    return new UnclearOutcome(message, { cause });
  }

  async function find({ ref }: Journal, { input, requestId }: Sent): Promise<{ result: Result } | undefined> {
    if (parts.find === 'again') return { result: await parts.send(ref, input as Input, requestId) };
    return resultIn(await parts.find(ref, input as Input, requestId));
  }

  const resultIn = (found: Found<Result>) =>
    found === undefined || found === false ? undefined : { result: found as Result };

  async function findLater(journal: Journal, sent: Sent) {
    return parts.findLater
      ? resultIn(await parts.findLater(journal.ref, sent.input as Input))
      : find(journal, sent);
  }

  async function finish(journal: Journal, sent: Sent, result: Result): Promise<Result> {
    journal.remove(sent);
    await renew(journal, sent.input as Input, (result ?? true) as Found<Result>);
    return result;
  }

  /** It has been done in any case: what can't be loaded after it shows that by itself. */
  async function renew({ ref }: Journal, input: Input, done?: Found<Result>) {
    try {
      if (ref.alive) await parts.renew?.(ref, input, done);
    } catch (error) {
      // A failed request shows where its data belongs.
      if (Object(error).effect === undefined)
        console.warn(`${name}: not all that shows it is up to date`, error);
    }
  }

  async function allSent(providers: Providers) {
    const journal = providers.read(journalProvider);
    if (lasting) await journal.open(lasting);
    return { journal, all: journal.of(name) };
  }

  async function unsettled(providers: Providers): Promise<readonly Input[]> {
    const { all } = await allSent(providers);
    return all.map(({ input }) => input as Input);
  }

  async function settle(providers: Providers): Promise<readonly Result[]> {
    const { journal, all } = await allSent(providers);
    const results = await Promise.all(all.map((sent) => settleOne(journal, sent)));
    return results.flatMap((done) => (done ? [done.result] : []));
  }

  async function settleOne(journal: Journal, sent: Sent) {
    const canAsk = parts.find !== 'again' || parts.findLater !== undefined;
    const leave = canAsk ? enter(journal, sent.input as Input) : undefined;
    try {
      const done = leave && (await findLater(journal, sent));
      if (done) {
        await finish(journal, sent, done.result);
        void parts.foundLater?.(journal.ref, done.result);
      } else if (leave && Date.now() - sent.sentAt > longestFlightMs) journal.remove(sent);
      return done;
    } catch {
      // The next occasion asks again.
      return undefined;
    } finally {
      leave?.();
    }
  }

  const self: Command<Input, Result, Shown> = Object.assign(run, { lane: ownLane, unsettled, settle });
  if (lasting) lastingCommands.set(name, self);
  return self;
}
