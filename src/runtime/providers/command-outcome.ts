/**
 * What an error says, by a property of this name, about the request that failed. One that says nothing comes from before
 * anything was sent.
 *
 * - `none`: it never got as far as being decided on, which tells nothing about earlier tries
 * - `refused`: the backend said no
 * - `earlier`: so it did, but perhaps because an earlier try had been taken
 * - `unknown`: it may have been done all the same
 */
export type Effect = 'none' | 'refused' | 'earlier' | 'unknown';

export const effectOf = (error: unknown): Effect => Object(error).effect ?? 'none';

/** Nothing came of this run, which is no failure: its account has signed out, or it is a `LaneTaken`. */
export class DroppedRun extends Error {
  override readonly name: string = 'DroppedRun';
}

/** The same thing is being changed already. Buttons ask to wait. */
export class LaneTaken extends DroppedRun {
  override readonly name = 'LaneTaken';
}

/** Nobody can know yet whether it was done. Trying again is safe: the next try looks first. */
export class UnclearOutcome extends Error {
  override readonly name = 'UnclearOutcome';
  readonly effect: Effect = 'unknown';

  constructor(message = '暂未确认是否成功，请稍后重试', options?: ErrorOptions) {
    super(message, options);
  }
}

/** An earlier version has arrived, and counts: what the person has changed since wasn't sent. Says so in its text. */
export class OvertakenRun extends Error {
  override readonly name = 'OvertakenRun';
  readonly effect: Effect = 'refused';
  /** What came of the earlier version. */
  readonly result: unknown;

  constructor(result: unknown, message = '之前的内容已提交，这次的修改未提交') {
    super(message);
    this.result = result;
  }
}

const elsewhere = new WeakMap<object, string | false>();

/** The error of a command, with what people read of it who are on another page by then; false if nobody relies on it. */
export function withWordsElsewhere(error: unknown, words: string | false): unknown {
  elsewhere.set(Object(error), words);
  return error;
}

/** Undefined for a failure that comes from no command. */
export const wordsElsewhere = (error: unknown) => elsewhere.get(Object(error));
