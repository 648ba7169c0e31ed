import type { AnyCommand, CommandParts, Found } from './command.ts';
import { DroppedRun, type Effect, effectOf, LaneTaken, UnclearOutcome } from './command-outcome.ts';
import { valueKey } from './identity.ts';
import { asStored, type Journal, journalProvider, type Lasting, type Sent } from './journal.ts';
import type { Lane } from './lane.ts';
import type { Providers } from './ref.ts';

/** After that a request can't arrive any more: what isn't there by then was never done. */
const longestFlightMs = 10 * 60 * 1000;

/** So long, people wait for what shows it after it is done. Then they hear of it while that still loads. */
const longestWaitMs = 3_000;

/** There may be a result without a value. */
type Done<Result> = { readonly result: Result } | undefined;

interface Outcome<Result> {
  readonly sent: Sent;
  readonly result: Result;
}

/** Carries out one command, and finds out what became of it where the answer doesn't say. */
export class CommandRuns<Input, Result, Shown> {
  readonly #name: string;
  readonly #parts: CommandParts<Input, Result, Shown>;
  readonly #lane: Lane<Shown>;
  readonly #command: () => AnyCommand;
  readonly #lasting: Lasting;

  constructor(
    name: string,
    parts: CommandParts<Input, Result, Shown>,
    lane: Lane<Shown>,
    command: () => AnyCommand,
  ) {
    this.#name = name;
    this.#parts = parts;
    this.#lane = lane;
    this.#command = command;
    this.#lasting = parts.lasting ?? false;
  }

  async run(providers: Providers, input: Input): Promise<Result> {
    const journal = providers.read(journalProvider);
    const leave = this.#enterLane(journal, input);
    if (!leave) throw new LaneTaken(`${this.#name}: another change is under way`);
    const done = await this.#carryOut(journal, input).catch((error) => {
      // A refusal often means that things aren't as they were shown.
      if (effectOf(error) !== 'none') void this.#renew(journal, input);
      leave();
      if (journal.ref.alive) throw error;
    });
    if (done) {
      const shown = this.#finish(journal, done).finally(leave);
      await Promise.race([shown, new Promise((resolve) => setTimeout(resolve, longestWaitMs))]);
      if (journal.ref.alive) return done.result;
    }
    throw new DroppedRun(`${this.#name}: its account has signed out`);
  }

  async unsettled(providers: Providers): Promise<readonly Input[]> {
    const journal = await this.#openJournal(providers);
    return journal.of(this.#name).map(({ input }) => input as Input);
  }

  async settle(providers: Providers): Promise<readonly Result[]> {
    const { find, findLater } = this.#parts;
    // It could only be sent again, which nobody has asked for.
    if (find === 'again' && !findLater) return [];
    const journal = await this.#openJournal(providers);
    const outcomes = await Promise.all(journal.of(this.#name).map((sent) => this.#settleOne(journal, sent)));
    return outcomes.flatMap((done) => (done ? [done.result] : []));
  }

  async #carryOut(journal: Journal, input: Input): Promise<Outcome<Result>> {
    if (this.#lasting) await journal.open(this.#lasting);
    const sent = this.#entryFor(input);
    const earlier = journal.of(this.#name).find(({ wish }) => wish === sent.wish);
    if (earlier && this.#parts.find !== 'again') {
      const done = await this.#find(journal, earlier).catch((error) => {
        throw effectOf(error) === 'refused' ? error : this.#unclear(input, error);
      });
      if (done) return { sent: earlier, ...done };
    }
    const entry = earlier ? { ...sent, requestId: earlier.requestId } : sent;
    const stored = journal.add(entry);
    if (stored) await stored;
    let result: Result;
    try {
      result = await this.#parts.send(journal.ref, input, entry.requestId);
    } catch (error) {
      result = await this.#resultAfter(error, journal, entry, earlier !== undefined);
    }
    return { sent: entry, result };
  }

  #entryFor(input: Input): Sent {
    const { wish, newRequestId = () => crypto.randomUUID() } = this.#parts;
    const noted = this.#lasting ? (asStored(input) as Input) : input;
    return {
      command: this.#name,
      wish: valueKey(wish ? wish(noted) : noted),
      input: noted,
      requestId: newRequestId(input),
      sentAt: Date.now(),
      lasting: this.#lasting,
    };
  }

  /** The result after all, although the request has failed. */
  async #resultAfter(error: unknown, journal: Journal, sent: Sent, isRepeated: boolean): Promise<Result> {
    const effect = effectOf(error);
    const canRepeat = this.#parts.find === 'again';
    const mayBeDone = effect === 'unknown' || isRepeated;
    // What is answered alike each time is refused for good; any other refusal may come from an earlier try's success.
    const isRefusedForGood = isAnswer(effect) && canRepeat;
    if (!mayBeDone || isRefusedForGood) journal.remove(sent);
    if (effect === 'none' || isRefusedForGood || (effect === 'refused' && !isRepeated)) throw error;

    let done: Done<Result>;
    try {
      done = await this.#find(journal, sent);
    } catch (failure) {
      if (canRepeat && isAnswer(effectOf(failure))) {
        return this.#resultAfter(failure, journal, sent, true);
      }
      if (effectOf(failure) === 'refused') throw failure;
      throw mayBeDone ? this.#unclear(sent.input as Input, failure) : error;
    }
    if (done) return done.result;
    throw effect === 'unknown' ? this.#unclear(sent.input as Input, error, true) : error;
  }

  async #find({ ref }: Journal, { input, requestId }: Sent): Promise<Done<Result>> {
    const { find, send } = this.#parts;
    if (find === 'again') return { result: await send(ref, input as Input, requestId) };
    return doneIf(await find(ref, input as Input, requestId));
  }

  async #settleOne(journal: Journal, sent: Sent): Promise<Done<Result>> {
    const { findLater, foundLater } = this.#parts;
    const input = sent.input as Input;
    const leave = this.#enterLane(journal, input);
    // It is being sent at this moment.
    if (!leave) return undefined;
    try {
      const done = findLater
        ? doneIf<Result>(await findLater(journal.ref, input))
        : await this.#find(journal, sent);
      if (done) {
        await this.#finish(journal, { sent, ...done });
        void foundLater?.(journal.ref, done.result);
      } else if (Date.now() - sent.sentAt > longestFlightMs) journal.remove(sent);
      return done;
    } catch {
      // The next occasion asks again.
      return undefined;
    } finally {
      leave();
    }
  }

  async #finish(journal: Journal, { sent, result }: Outcome<Result>) {
    journal.remove(sent);
    await this.#renew(journal, sent.input as Input, (result ?? true) as Found<Result>);
  }

  /** Nothing that fails here undoes what was done: a failed request shows where its data belongs. */
  async #renew({ ref }: Journal, input: Input, done?: Found<Result>) {
    try {
      if (ref.alive) await this.#parts.renew?.(ref, input, done);
    } catch (error) {
      const isRequest = Object(error).effect !== undefined;
      if (!isRequest) console.warn(`${this.#name}: not all that shows it is up to date`, error);
    }
  }

  #unclear(input: Input, cause: unknown, isMissing = false) {
    const { unclear } = this.#parts;
    return new UnclearOutcome(typeof unclear === 'function' ? unclear(input, isMissing) : unclear, { cause });
  }

  #enterLane({ ref }: Journal, input: Input) {
    const { by, pending } = this.#parts;
    const key = by?.(input) ?? (typeof input === 'string' ? input : '');
    return ref.notifier(this.#lane(key)).enter({
      command: this.#command(),
      input,
      over: (value) => (pending ? pending(value, input) : value),
    });
  }

  async #openJournal(providers: Providers): Promise<Journal> {
    const journal = providers.read(journalProvider);
    if (this.#lasting) await journal.open(this.#lasting);
    return journal;
  }
}

/** The backend has said something about it. */
const isAnswer = (effect: Effect) => effect === 'refused' || effect === 'earlier';

const doneIf = <Result>(found: Found<Result>): Done<Result> =>
  found === undefined || found === false ? undefined : { result: found as Result };
