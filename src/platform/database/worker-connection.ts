import type { DatabaseDefinition } from './definition.ts';
import { DatabaseError, type SqlConnection, type SqlResult, type SqlWatcher } from './sql-connection.ts';
import type { FromWorker, Request, ToWorker } from './worker-protocol.ts';

/** Starts a worker that opens the database's file. */
export async function connectWorker({
  name,
  key,
  synchronous = 'NORMAL',
}: DatabaseDefinition<unknown>): Promise<SqlConnection> {
  const passphrase = await key?.();
  const worker = new WorkerCalls(name);
  const close = async () => {
    await worker.call({ type: 'close' }).finally(() => worker.end());
  };
  await worker.call({ type: 'open', name, key: passphrase, synchronous }).catch((error) => {
    worker.end();
    throw error;
  });
  return {
    execute: async (sql, parameters) =>
      (await worker.call({ type: 'execute', sql, parameters })) as SqlResult,
    watch: (sql, parameters, watcher) => worker.watch(sql, parameters, watcher),
    close,
  };
}

class WorkerCalls {
  readonly #worker: Worker;
  readonly #waiting = new Map<number, PromiseWithResolvers<SqlResult | undefined>>();
  readonly #watchers = new Map<number, SqlWatcher>();
  #lastId = 0;

  constructor(name: string) {
    this.#worker = new Worker(new URL('./database-worker.ts', import.meta.url), { type: 'module', name });
    this.#worker.onmessage = ({ data }: MessageEvent<FromWorker>) => this.#receive(data);
    this.#worker.onerror = () => this.#failAll();
  }

  call(request: Request): Promise<SqlResult | undefined> {
    const id = ++this.#lastId;
    return new Promise((resolve, reject) => {
      this.#waiting.set(id, { resolve, reject } as PromiseWithResolvers<SqlResult | undefined>);
      this.#worker.postMessage({ ...request, id } satisfies ToWorker);
    });
  }

  async watch(sql: string, parameters: readonly unknown[], watcher: SqlWatcher): Promise<() => void> {
    const watch = ++this.#lastId;
    this.#watchers.set(watch, watcher);
    await this.call({ type: 'watch', watch, sql, parameters });
    return () => {
      this.#watchers.delete(watch);
      void this.call({ type: 'unwatch', watch });
    };
  }

  end(): void {
    this.#worker.terminate();
  }

  #receive(message: FromWorker): void {
    switch (message.type) {
      case 'rows':
        this.#watchers.get(message.watch)?.rows(message.rows);
        return;
      case 'watchFailed':
        this.#watchers.get(message.watch)?.error(errorOf(message.error));
        return;
      case 'done':
        this.#waiting.get(message.id)?.resolve(message.result);
        break;
      case 'failed':
        this.#waiting.get(message.id)?.reject(errorOf(message.error));
    }
    this.#waiting.delete(message.id);
  }

  #failAll(): void {
    for (const { reject } of this.#waiting.values()) reject(new DatabaseError('The worker has stopped', 1));
    this.#waiting.clear();
  }
}

function errorOf({ message, code }: { message: string; code: number }): DatabaseError {
  return new DatabaseError(message, code);
}
