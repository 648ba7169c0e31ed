import { isDatabaseKey } from './database-key.ts';
import type { DatabaseDefinition } from './definition.ts';
import {
  DatabaseError,
  type SqlConnection,
  type SqlParameters,
  type SqlResult,
  type SqlWatcher,
  type StopWatching,
} from './sql-connection.ts';
import type { FromWorker, Request, SqlFailure, ToWorker } from './worker-protocol.ts';

/** Starts a worker and opens the database's file in it. */
export async function connectWorker({
  name,
  key,
  synchronous = 'NORMAL',
}: DatabaseDefinition<unknown>): Promise<SqlConnection> {
  const keyText = await key?.();
  if (keyText !== undefined && !isDatabaseKey(keyText)) {
    throw new TypeError('The key of a database must be 64 lower-case hexadecimal digits');
  }
  const connection = new WorkerConnection(name);
  try {
    await connection.open({ type: 'open', name, key: keyText, synchronous });
    return connection;
  } catch (error) {
    connection.end();
    throw error;
  }
}

type Waiting = {
  readonly resolve: (result: SqlResult | undefined) => void;
  readonly reject: (error: DatabaseError) => void;
};

class WorkerConnection implements SqlConnection {
  readonly #worker: Worker;
  readonly #waiting = new Map<number, Waiting>();
  readonly #watchers = new Map<number, SqlWatcher>();
  #lastId = 0;
  #isDamaged = false;
  #closed: Promise<void> | undefined;

  constructor(name: string) {
    this.#worker = new Worker(new URL('./database-worker.ts', import.meta.url), { type: 'module', name });
    this.#worker.onmessage = ({ data }: MessageEvent<FromWorker>) => this.#receive(data);
    // Only a script that could not be loaded ends here: the worker answers with its own failures.
    this.#worker.onerror = () => this.#fail(new DatabaseError('The database worker did not start', 1));
  }

  get isDamaged(): boolean {
    return this.#isDamaged;
  }

  async open(request: Request): Promise<void> {
    await this.#call(request);
  }

  async execute(sql: string, parameters: SqlParameters): Promise<SqlResult> {
    return (await this.#call({ type: 'execute', sql, parameters })) as SqlResult;
  }

  async watch(sql: string, parameters: SqlParameters, watcher: SqlWatcher): Promise<StopWatching> {
    const watch = ++this.#lastId;
    this.#watchers.set(watch, watcher);
    const stop = () => this.#watchers.delete(watch);
    await this.#call({ type: 'watch', watch, sql, parameters }).catch((error) => {
      stop();
      throw error;
    });
    return () => {
      if (stop()) this.#post({ type: 'unwatch', watch });
    };
  }

  close(): Promise<void> {
    this.#closed ??= this.#close();
    return this.#closed;
  }

  async #close(): Promise<void> {
    // What fails here changes nothing: the next opening recovers a file as after a crash.
    await this.#call({ type: 'close' }).catch(() => undefined);
    // The file is locked for as long as the worker lives, and the next one would wait for it.
    this.end();
  }

  end(): void {
    this.#worker.terminate();
  }

  #call(request: Request): Promise<SqlResult | undefined> {
    return new Promise((resolve, reject) => {
      this.#waiting.set(this.#post(request), { resolve, reject });
    });
  }

  #post(request: Request): number {
    const id = ++this.#lastId;
    this.#worker.postMessage({ ...request, id } satisfies ToWorker);
    return id;
  }

  #receive(message: FromWorker): void {
    switch (message.type) {
      case 'done':
        this.#waiting.get(message.id)?.resolve(message.result);
        this.#waiting.delete(message.id);
        return;
      case 'failed':
        this.#waiting.get(message.id)?.reject(this.#errorOf(message.error));
        this.#waiting.delete(message.id);
        return;
      case 'rows':
        this.#watchers.get(message.watch)?.rows(message.rows);
        return;
      case 'watchFailed':
        this.#watchers.get(message.watch)?.error(this.#errorOf(message.error));
    }
  }

  #errorOf({ message, code }: SqlFailure): DatabaseError {
    const error = new DatabaseError(message, code);
    this.#isDamaged ||= error.isDamage;
    return error;
  }

  #fail(error: DatabaseError): void {
    for (const { reject } of this.#waiting.values()) reject(error);
    this.#waiting.clear();
  }
}
