import type { AnyCommand, CommandParts, Found } from './command.ts';
import { DroppedRun, effectOf, LaneTaken, OvertakenRun, UnclearOutcome } from './command-outcome.ts';
import { valueKey } from './identity.ts';
import { asStored, isSameWish, type Journal, journalProvider, type Lasting, type Sent } from './journal.ts';
import type { Lane } from './lane.ts';
import type { Providers, Ref } from './ref.ts';

/** After that a request can't arrive any more: what isn't there by then was never done. */
const longestFlightMs = 10 * 60 * 1000;

/** After it is done, people wait 3 s at most for what shows it. Then they hear of it while that still loads. */
const withoutLongWait = (shown: Promise<void>) =>
  Promise.race([shown, new Promise((resolve) => setTimeout(resolve, 3_000))]);

/** There may be a result without a value. */
type Done<Result> = { readonly result: Result } | undefined;

/** The try that has arrived, and what came of it. */
interface Arrival<Result> {
  readonly sent: Sent;
  readonly result: Result;
}

/** A try that has failed, and what else was sent about the same thing without anybody knowing what became of it. */
interface Doubt {
  readonly sent: Sent;
  readonly versions: readonly Sent[];
  /** The same was sent before. */
  readonly isRepeated: boolean;
}

/**
 * Carries out one command, and finds out what became of it where the answer doesn't say.
 *
 * After an outage people correct what they typed and send it again, while nobody knows whether the first version has
 * arrived. The journal has all versions that are in doubt. Whichever has arrived is what counts, and a run is a success
 * only if it asks for the same.
 */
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
    const arrival = await this.#carryOut(journal, input).catch((error) => {
      // A refusal often means that things aren't as they were shown.
      if (effectOf(error) !== 'none') void this.#renew(journal, input);
      leave();
      if (journal.ref.alive) throw error;
    });
    if (arrival) {
      const shown = this.#renew(journal, arrival.sent.input as Input, arrival);
      await withoutLongWait(shown);
      // Without what is pending, the old value would flash up until the new one is there.
      if (this.#parts.pending) void shown.then(leave);
      else leave();
      if (journal.ref.alive) return this.#tell(journal, input, arrival);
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

  async #carryOut(journal: Journal, input: Input): Promise<Arrival<Result>> {
    await this.#open(journal);
    const versions = this.#versionsAbout(journal, input);
    const sent = this.#entryFor(input, versions);
    const canRepeat = this.#parts.find === 'again';
    if (versions.length > 0 && !canRepeat) {
      const arrival = await this.#findArrival(journal, sent, versions).catch((error) => {
        throw effectOf(error) === 'refused' ? error : this.#unclear(input, error);
      });
      if (arrival) return arrival;
    }
    const stored = journal.add(sent);
    if (stored) await stored;
    const send = () => this.#parts.send(journal.ref, input, sent.requestId);
    try {
      return { sent, result: await send() };
    } catch (error) {
      const doubt = { sent, versions, isRepeated: versions.some((version) => isSameWish(version, sent)) };
      if (canRepeat) return { sent, result: await this.#sendAgain(journal, doubt, error, send) };
      return this.#lookAfter(journal, doubt, error);
    }
  }

  /** What may be sent twice is answered alike each time: a lost answer is asked for once more, and a refusal is final. */
  async #sendAgain(
    journal: Journal,
    { sent, isRepeated }: Doubt,
    error: unknown,
    send: () => Promise<Result>,
  ): Promise<Result> {
    let failure = error;
    if (effectOf(error) === 'unknown') {
      try {
        return await send();
      } catch (secondError) {
        if (!isAnswer(secondError)) throw this.#unclear(sent.input as Input, secondError);
        failure = secondError;
      }
    }
    if (isAnswer(failure) || !isRepeated) journal.remove(sent);
    throw failure;
  }

  /** What has arrived after all, although the request has failed. */
  async #lookAfter(
    journal: Journal,
    { sent, versions, isRepeated }: Doubt,
    error: unknown,
  ): Promise<Arrival<Result>> {
    const effect = effectOf(error);
    const mayBeDone = effect === 'unknown' || isRepeated;
    if (!mayBeDone) journal.remove(sent);
    if (effect === 'none' || (effect === 'refused' && !isRepeated)) throw error;

    let arrival: Arrival<Result> | undefined;
    try {
      // What was refused can't have arrived just now: that was an earlier try, or another version.
      arrival = await this.#findArrival(journal, sent, effect === 'unknown' ? [] : versions);
    } catch (failure) {
      if (effectOf(failure) === 'refused') throw failure;
      throw mayBeDone ? this.#unclear(sent.input as Input, failure) : error;
    }
    if (arrival) return arrival;
    if (effect === 'unknown') throw this.#unclear(sent.input as Input, error, true);
    journal.remove(sent);
    throw error;
  }

  /**
   * Which try is there, if any. `find` may take another version for this one, so those that were sent later are asked
   * for, too, the newest first.
   */
  async #findArrival(
    { ref }: Journal,
    sent: Sent,
    versions: readonly Sent[],
  ): Promise<Arrival<Result> | undefined> {
    const done = await this.#find(ref, sent);
    if (!done) return undefined;
    const later = versions.slice(versions.findIndex((version) => isSameWish(version, sent)) + 1);
    for (const version of later.reverse()) {
      const found = await this.#find(ref, version);
      if (found) return { sent: version, ...found };
    }
    return { sent, ...done };
  }

  async #find(ref: Ref, { input }: Sent): Promise<Done<Result>> {
    const { find } = this.#parts;
    return find === 'again' ? undefined : doneIf<Result>(await find(ref, input as Input));
  }

  /**
   * What the person learns. Only now the journal may forget it: had the app died before, its next start would have told
   * them.
   */
  #tell(journal: Journal, input: Input, { sent, result }: Arrival<Result>): Result {
    if (sent.wish === this.#wishOf(input)) {
      journal.remove(sent);
      return result;
    }
    // The one that counts stays in it, for whoever tries this version once more.
    journal.remove(...this.#versionsAbout(journal, input).filter((version) => !isSameWish(version, sent)));
    throw new OvertakenRun(result, this.#parts.overtaken);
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
        : await this.#find(journal.ref, sent);
      if (done) {
        await withoutLongWait(this.#renew(journal, input, done));
        journal.remove(sent);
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

  /** Nothing that fails here undoes what was done: a failed request shows where its data belongs. */
  async #renew({ ref }: Journal, input: Input, done?: Done<Result>) {
    try {
      const found = done && ((done.result ?? true) as Found<Result>);
      if (ref.alive) await this.#parts.renew?.(ref, input, found);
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
    const { pending } = this.#parts;
    return ref.notifier(this.#lane(this.#subjectOf(input))).enter({
      command: this.#command(),
      input,
      over: (value) => (pending ? pending(value, input) : value),
    });
  }

  /** What was sent about the same thing, and may have arrived. The last one comes last. */
  #versionsAbout(journal: Journal, input: Input): readonly Sent[] {
    const subject = this.#subjectOf(input);
    return journal.of(this.#name).filter((sent) => this.#subjectOf(sent.input as Input) === subject);
  }

  #subjectOf(input: Input) {
    return this.#parts.by?.(input) ?? (typeof input === 'string' ? input : '');
  }

  /** A repeated try keeps its id, and what was noted when it was sent first. */
  #entryFor(input: Input, versions: readonly Sent[]): Sent {
    const { newRequestId = () => crypto.randomUUID() } = this.#parts;
    const wish = this.#wishOf(input);
    const earlier = versions.find((version) => version.wish === wish);
    return {
      command: this.#name,
      wish,
      input: earlier ? earlier.input : this.#noted(input),
      requestId: earlier?.requestId ?? newRequestId(input),
      sentAt: Date.now(),
      lasting: this.#lasting,
    };
  }

  /** Equal for two tries that ask for the same. */
  #wishOf(input: Input) {
    const noted = this.#noted(input);
    return valueKey(this.#parts.wish ? this.#parts.wish(noted) : noted);
  }

  #noted(input: Input): Input {
    return this.#lasting ? this.#persisted(asStored(input)) : input;
  }

  #persisted(json: unknown): Input {
    return this.#parts.persisted ? this.#parts.persisted.fromJson(json) : (json as Input);
  }

  async #openJournal(providers: Providers): Promise<Journal> {
    const journal = providers.read(journalProvider);
    await this.#open(journal);
    return journal;
  }

  async #open(journal: Journal) {
    if (!this.#lasting) return;
    await journal.open(this.#lasting);
    journal.recognize(this.#name, (json) => {
      const input = this.#persisted(json);
      // An earlier version of the app may have compared other things. If it can't be compared at all, that shows here.
      this.#subjectOf(input);
      return { input, wish: this.#wishOf(input) };
    });
  }
}

/** The backend has said something about it. */
const isAnswer = (error: unknown) => ['refused', 'earlier'].includes(effectOf(error));

const doneIf = <Result>(found: Found<Result>): Done<Result> =>
  found === undefined || found === false ? undefined : { result: found as Result };
