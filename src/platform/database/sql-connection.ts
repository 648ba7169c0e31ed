import { takeRefusalForRoom } from './refused-write.ts';

/** One connection to one database. It does a thing at a time, in the order in which it was asked. */
export interface SqlConnection {
  execute(sql: string, parameters: SqlParameters): Promise<SqlResult>;
  /**
   * Runs a query now and again once per commit that changed one of the tables it reads. Fails when the first
   * run does.
   */
  watch(sql: string, parameters: SqlParameters, watcher: SqlWatcher): Promise<StopWatching>;
  /** Whether the file turned out to be damaged. Closing it sets it aside then: the next opening begins a new one. */
  readonly isDamaged: boolean;
  /** Closing it again does nothing. */
  close(): Promise<void>;
}

export type SqlParameters = readonly unknown[];

export type SqlRows = readonly Readonly<Record<string, unknown>>[];

export type SqlResult = {
  readonly rows: SqlRows;
  readonly changes: number;
  readonly lastInsertId: bigint;
};

export type SqlWatcher = {
  readonly rows: (rows: SqlRows) => void;
  readonly error: (error: DatabaseError) => void;
};

export type StopWatching = () => void;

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
