import { isDatabaseKey } from './database-key.ts';
import type { DatabaseDefinition } from './definition.ts';
import { RowReceiver, type Transfer, transferFor } from './row-transfer.ts';
import {
  DatabaseError,
  type FollowedQueries,
  type SqlConnection,
  type SqlFollower,
  type SqlParameters,
  type SqlStatement,
  type StopFollowing,
} from './sql-connection.ts';
import type { Answers, FromWorker, OpenRequest, Request, SqlFailure, ToWorker } from './worker-protocol.ts';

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
  readonly resolve: (answer: never) => void;
  readonly reject: (error: DatabaseError) => void;
};

class WorkerConnection implements SqlConnection {
  readonly #worker: Worker;
  readonly #waiting = new Map<number, Waiting>();
  readonly #follows = new Map<number, Transfer<RowReceiver> & { readonly follower: SqlFollower }>();
  #lastId = 0;
  #hasLostFile = false;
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

  get hasLostFile(): boolean {
    return this.#hasLostFile;
  }

  async open(request: OpenRequest): Promise<void> {
    const { hasLostFile } = await this.#call(request);
    this.#hasLostFile = hasLostFile;
  }

  execute(sql: string, parameters: SqlParameters) {
    return this.#call({ type: 'execute', sql, parameters });
  }

  batch(statements: readonly SqlStatement[]) {
    return this.#call({ type: 'batch', statements });
  }

  async follow(queries: FollowedQueries, follower: SqlFollower): Promise<StopFollowing> {
    const follow = ++this.#lastId;
    const transfer = transferFor(this.#follows.values(), queries, () => new RowReceiver());
    this.#follows.set(follow, { ...transfer, follower });
    const forget = () => this.#follows.delete(follow);
    await this.#call({ type: 'follow', follow, queries }).catch((error) => {
      forget();
      throw error;
    });
    // What the worker sends until then may be what another follow builds on.
    return () => void this.#call({ type: 'unfollow', follow }).then(forget, forget);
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

  #call<R extends Request>(request: R): Promise<Answers[R['type']]> {
    return new Promise<Answers[R['type']]>((resolve, reject) => {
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
        this.#waiting.get(message.id)?.resolve(message.answer as never);
        this.#waiting.delete(message.id);
        return;
      case 'failed':
        this.#waiting.get(message.id)?.reject(this.#errorOf(message.error));
        this.#waiting.delete(message.id);
        return;
      case 'results': {
        const follow = this.#follows.get(message.follow);
        follow?.follower.results(follow.rows.receive(message.results));
        return;
      }
      case 'followFailed':
        this.#follows.get(message.follow)?.follower.error(this.#errorOf(message.error));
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
