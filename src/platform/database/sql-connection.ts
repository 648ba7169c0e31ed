import { takeRefusalForRoom } from './refused-write.ts';

/** One connection to one database. It does a thing at a time, in the order in which it was asked. */
export interface SqlConnection {
  execute(sql: string, parameters: SqlParameters): Promise<SqlResult>;
  /** Carries out all of the statements in one transaction, or none. */
  batch(statements: readonly SqlStatement[]): Promise<readonly SqlRows[]>;
  /** Runs queries now and again once per commit that changed what they read. Fails when the first run does. */
  follow(queries: FollowedQueries, follower: SqlFollower): Promise<StopFollowing>;
  /** A damaged file was set aside when this one was opened: a new one has begun. */
  readonly hasLostFile: boolean;
  /** Whether the file turned out to be damaged. Closing it sets it aside then: the next opening begins a new one. */
  readonly isDamaged: boolean;
  /** Closing it again does nothing. */
  close(): Promise<void>;
}

export type SqlParameters = readonly unknown[];

export type SqlStatement = { readonly sql: string; readonly parameters: SqlParameters };

export type SqlRows = readonly Readonly<Record<string, unknown>>[];

export type SqlResult = {
  readonly rows: SqlRows;
  readonly changes: number;
  readonly lastInsertId: bigint;
};

export type FollowedQueries = {
  readonly statements: readonly SqlStatement[];
  /** Of these tables, only changes of rows count that have this value in this column. */
  readonly only: Readonly<Record<string, readonly [column: string, value: unknown]>>;
};

export type SqlFollower = {
  /** The rows of each query, as they are after the same commit. */
  readonly results: (results: readonly SqlRows[]) => void;
  readonly error: (error: DatabaseError) => void;
};

export type StopFollowing = () => void;

const corrupt = 11;
const full = 13;
const notADatabase = 26;

/** SQLite refused; `code` is its extended result code. */
export class DatabaseError extends Error {
  override readonly name = 'DatabaseError';
  readonly code: number;

  constructor(message: string, code: number) {
    super(message);
    this.code = code;
  }

  /** The file's content isn't what was written, or its key is another one. */
  get isDamage(): boolean {
    return [corrupt, notADatabase].includes(this.code & 0xff);
  }

  get isDiskFull(): boolean {
    return this.code === full;
  }

  static from(error: unknown, query?: string): DatabaseError {
    if (error instanceof DatabaseError) return error;
    const { name, message = 'The database failed', resultCode = 1 } = Object(error) as Partial<SqliteError>;
    const isFull = takeRefusalForRoom() || name === 'QuotaExceededError';
    const code = isFull ? full : resultCode;
    return new DatabaseError(query === undefined ? message : `${message}, in: ${shorten(query)}`, code);
  }
}

type SqliteError = { readonly name: string; readonly message: string; readonly resultCode: number };

/** A statement that writes many rows can be very long. */
export function shorten(query: string): string {
  return query.length > 300 ? `${query.slice(0, 300)}…` : query;
}
