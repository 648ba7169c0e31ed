import { ApiConnectionException } from '#api/client/errors.ts';
import type { Files } from '#platform/files/index.ts';
import type { ConversationDatabase } from '../account-database.ts';

export interface Circumstances {
  readonly random: () => number;
  /** Whether the network loses requests and answers, and everything may take seconds. */
  readonly isBad: () => boolean;
}

const lost = (cause: 'request' | 'answer') => new ApiConnectionException(undefined, { cause });

/**
 * What random chats have in common: a bad network and a slow phone, on which the app may be killed at any moment. What it
 * has stored stays; nothing ever comes back to an app that was killed, and it changes nothing more.
 */
export class PhoneLife {
  readonly #circumstances: Circumstances;
  #isOver = false;

  constructor(circumstances: Circumstances) {
    this.#circumstances = circumstances;
  }

  get isOver() {
    return this.#isOver;
  }

  /** The app is killed. */
  end() {
    this.#isOver = true;
  }

  async unlessOver<T>(work: () => Promise<T>): Promise<T> {
    if (this.#isOver) return new Promise<never>(() => {});
    const result = await work().catch((error) => {
      if (!this.#isOver) throw error;
    });
    return this.#isOver ? new Promise<never>(() => {}) : (result as T);
  }

  readonly overNetwork =
    <Parts extends readonly unknown[], T>(operation: (...parts: Parts) => T | Promise<T>) =>
    (...parts: Parts): Promise<T> =>
      this.unlessOver(async () => {
        const { random, isBad } = this.#circumstances;
        await this.delay();
        if (isBad() && random() < 0.25) throw lost('request');
        const answer = await operation(...parts);
        await this.delay();
        if (isBad() && random() < 0.25) throw lost('answer');
        return answer;
      });

  /** An operation of the phone, which takes a while to carry out and to answer. */
  readonly slowly =
    <Parts extends readonly unknown[], T>(operation: (...parts: Parts) => Promise<T>) =>
    async (...parts: Parts): Promise<T> => {
      await this.delay();
      const result = await this.unlessOver(() => operation(...parts));
      await this.delay();
      return this.unlessOver(async () => result);
    };

  database(stored: ConversationDatabase): ConversationDatabase {
    return new Proxy(stored, {
      get: (target, name) => {
        if (name === 'batch') {
          return (...parts: Parameters<typeof target.batch>) => this.unlessOver(() => target.batch(...parts));
        }
        if (name === 'transaction') {
          return () => {
            const transaction = target.transaction();
            type Execute = typeof transaction.execute;
            return {
              execute: (...parts: Parameters<Execute>) =>
                this.unlessOver(() => transaction.execute(...parts)),
            };
          };
        }
        if (name === 'warmUp') return () => {};
        const member = Reflect.get(target, name, target);
        return typeof member === 'function' ? member.bind(target) : member;
      },
    });
  }

  files(stored: Files): Files {
    const { read, write, move, remove, list, size } = stored;
    return {
      ...stored,
      read: this.slowly(read),
      write: this.slowly(write),
      move: this.slowly(move),
      remove: this.slowly(remove),
      list: this.slowly(list),
      size: this.slowly(size),
    };
  }

  async delay() {
    const { random, isBad } = this.#circumstances;
    for (let turns = Math.floor(random() * 12); turns > 0; turns -= 1) await undefined;
    if (isBad() && random() < 0.3) await new Promise((resolve) => setTimeout(resolve, random() * 3000));
  }
}
