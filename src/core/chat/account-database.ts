import type { Compilable, RawBuilder } from 'kysely';
import { SessionChangedException } from '#api/client/errors.ts';
import type { Database } from '#platform/database/index.ts';
import type { ConversationTables } from './conversation-database.ts';

export type ConversationDatabase = Database<ConversationTables>;

/** The database as one account uses it, until its session is over. */
export class AccountDatabase {
  readonly database: ConversationDatabase;
  readonly accountId: string;
  readonly #writes = new Set<Promise<unknown>>();
  #isClosed = false;

  constructor(database: ConversationDatabase, accountId: string) {
    this.database = database;
    this.accountId = accountId;
  }

  /** The session is over. */
  get isClosed() {
    return this.#isClosed;
  }

  /** Carries out all of the statements or none. Returns the rows of each. */
  write(statements: readonly (Compilable | RawBuilder<unknown>)[]) {
    return this.change(() => this.database.batch(statements));
  }

  /** For what has to read before it writes, such as a transaction. */
  async change<Result>(carryOut: () => Promise<Result>): Promise<Result> {
    // What a late answer brings would come back after the sign-out has removed the account's data.
    if (this.#isClosed) throw new SessionChangedException();
    const writing = carryOut();
    this.#writes.add(writing);
    try {
      return await writing;
    } finally {
      this.#writes.delete(writing);
    }
  }

  /** Resolves when nothing is written any more. */
  async close(): Promise<void> {
    this.#isClosed = true;
    await Promise.allSettled(this.#writes);
  }
}

/** How the tables keep a time. */
export const secondsOf = (date: Date) => Math.floor(date.getTime() / 1000);
export const dateOf = (seconds: number) => new Date(seconds * 1000);
