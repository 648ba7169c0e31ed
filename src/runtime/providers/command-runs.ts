import { waitAtMost } from '../async/wait-at-most.ts';
import type { AnyCommand, CommandParts, Found } from './command.ts';
import { DroppedRun, effectOf, LaneTaken, OvertakenRun, UnclearOutcome } from './command-outcome.ts';
import { valueKey } from './identity.ts';
import { backendClockProvider, isRetry, type Journal, journalProvider, type Sent } from './journal.ts';
import type { Lane } from './lane.ts';
import type { Providers, Ref } from './ref.ts';

/** After it is done, people wait 3 s at most for what shows it. Then they hear of it while that still loads. */
const withoutLongWait = (shown: Promise<void>) => waitAtMost(3_000, shown);

/** What came of a try. There may be a result without a value. */
interface Done<Result> {
  readonly result: Result;
  /** The try asked for something else: another phone has sent this. */
  readonly isAnother?: boolean;
}

/** The try that has arrived. */
interface Arrival<Result> extends Done<Result> {
  readonly sent: Sent;
}

/** A try that has failed, and what else was sent about the same thing. */
interface Doubt {
  readonly sent: Sent;
  readonly versions: readonly Sent[];
  /** The same was sent before, and nobody knows what became of it. */
  readonly isRepeated: boolean;
}

/**
 * Carries out one command, and finds out what became of it where the answer doesn't say.
 *
 * After an outage people correct what they typed and send it again, while nobody knows whether the first version has
 * arrived. The journal has all versions that are in doubt, and the one that is known to count. Whichever has arrived is what
 * counts, and a run is a success only if it asks for the same.
 */
export class CommandRuns<Input, Result, Shown> {
  readonly #name: string;
  readonly #parts: CommandParts<Input, Result, Shown>;
  readonly #lane: Lane<Shown, unknown>;
  readonly #command: () => AnyCommand;

  constructor(
    name: string,
    parts: CommandParts<Input, Result, Shown>,
    lane: Lane<Shown, unknown>,
    command: () => AnyCommand,
  ) {
    this.#name = name;
    this.#parts = parts;
    this.#lane = lane;
    this.#command = command;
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

  async #carryOut(journal: Journal, input: Input): Promise<Arrival<Result>> {
    await journal.open(this.#parts.lasting);
    const versions = this.#versionsOf(journal, input);
    const sent = this.#entryFor(journal, input, versions);
    const canRepeat = this.#parts.find === 'again';
    if (versions.length > 0 && !canRepeat) {
      const arrival = await this.#findArrival(journal, sent, versions).catch((error) => {
        // Nothing was sent now, so what is in doubt is what was sent before.
        const isUnclear = effectOf(error) !== 'refused' && versions.some(({ hasArrived }) => !hasArrived);
        throw isUnclear ? this.#unclear(input, error) : error;
      });
      if (arrival) return arrival;
    }
    const isRepeated = versions.some((version) => !version.hasArrived && isRetry(version, sent));
    const doubt = { sent, versions, isRepeated };
    try {
      const stored = journal.add(sent);
      if (stored) await stored;
    } catch (error) {
      // What can't be noted isn't sent, so there is nothing to ask for.
      if (!isRepeated) journal.remove(sent);
      throw error;
    }
    const send = () => this.#parts.send(journal.ref, input, sent.requestId);
    try {
      return { sent, result: await send() };
    } catch (error) {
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
    const later = versions.slice(versions.findIndex((version) => isRetry(version, sent)) + 1);
    for (const version of later.reverse()) {
      const found = await this.#find(ref, version);
      if (found && !found.isAnother) return { sent: version, ...found };
    }
    return { sent, ...done };
  }

  async #find(ref: Ref, { input, since }: Sent): Promise<Done<Result> | undefined> {
    const { find } = this.#parts;
    if (find === 'again') return undefined;
    const done = doneIf<Result>(await find(ref, input as Input, new Date(since)));
    return done && { ...done, isAnother: this.#parts.isAskedFor?.(done.result, input as Input) === false };
  }

  /** What the person learns. Only now the journal may forget it: had the app died before, they would try again. */
  #tell(journal: Journal, input: Input, { sent, result, isAnother }: Arrival<Result>): Result {
    const versions = this.#versionsOf(journal, input);
    const isMeant = !isAnother && sent.wish === this.#wishOf(input);
    journal.remove(...versions);
    // The one that counts stays in it, for whoever sends another version, such as from a second page of the same form.
    if (this.#parts.overtaken) journal.add({ ...sent, hasArrived: true });
    if (!isMeant) throw new OvertakenRun(result, this.#parts.overtaken);
    return result;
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
    return ref.notifier(this.#lane(input)).enter({
      command: this.#command(),
      input,
      over: (value) => (pending ? pending(value, input) : value),
    });
  }

  /** What was sent of which only one can count, this one included. The last one comes last. */
  #versionsOf(journal: Journal, input: Input): readonly Sent[] {
    const about = this.#lane.keyOf(input);
    const wish = this.#wishOf(input);
    return journal
      .of(this.#name)
      .filter((sent) => sent.about === about && (!this.#parts.separate || sent.wish === wish));
  }

  /** A repeated try keeps its id. What has arrived is no such try any more. */
  #entryFor(journal: Journal, input: Input, versions: readonly Sent[]): Sent {
    const { newRequestId = () => crypto.randomUUID() } = this.#parts;
    const wish = this.#wishOf(input);
    const inDoubt = versions.filter(({ hasArrived }) => !hasArrived);
    const earlier = inDoubt.find((version) => version.wish === wish);
    return {
      command: this.#name,
      about: this.#lane.keyOf(input),
      wish,
      input,
      requestId: earlier?.requestId ?? newRequestId(input),
      since: Math.min(journal.ref.read(backendClockProvider)(), ...inDoubt.map(({ since }) => since)),
      sentAt: Date.now(),
      lasting: this.#parts.lasting,
    };
  }

  /** Equal for two tries that ask for the same. */
  #wishOf(input: Input) {
    return valueKey(this.#parts.wish ? this.#parts.wish(input) : input);
  }
}

/** The backend has said something about it. */
const isAnswer = (error: unknown) => ['refused', 'earlier'].includes(effectOf(error));

const doneIf = <Result>(found: Found<Result>): Done<Result> | undefined =>
  found === undefined || found === false ? undefined : { result: found as Result };
