import { type DatabaseFile, openDatabaseFile } from './database-file.ts';
import { DatabaseError, type SqlResult, type StopWatching } from './sql-connection.ts';
import type { FromWorker, SqlFailure, ToWorker } from './worker-protocol.ts';

let file: DatabaseFile | undefined;
const watches = new Map<number, StopWatching>();

self.onmessage = async ({ data: request }: MessageEvent<ToWorker>) => {
  const { id } = request;
  try {
    send({ type: 'done', id, result: await answer(request) });
  } catch (error) {
    send({ type: 'failed', id, error: failureOf(error) });
  }
};

async function answer(request: ToWorker): Promise<SqlResult | undefined> {
  if (request.type === 'open') {
    file = await openDatabaseFile(request);
    return undefined;
  }
  if (file === undefined) throw new DatabaseError('The database is not open', 21);
  const { engine } = file;
  switch (request.type) {
    case 'execute':
      return engine.execute(request.sql, request.parameters);
    case 'watch': {
      const { watch, sql, parameters } = request;
      const stop = engine.watch(sql, parameters, {
        rows: (rows) => send({ type: 'rows', watch, rows }),
        error: (error) => send({ type: 'watchFailed', watch, error: failureOf(error) }),
      });
      watches.set(watch, stop);
      return undefined;
    }
    case 'unwatch':
      watches.get(request.watch)?.();
      watches.delete(request.watch);
      return undefined;
    case 'close':
      file.close();
      return undefined;
  }
}

/** An error object loses its fields on the way to the page. */
function failureOf(error: unknown): SqlFailure {
  const { message, code } = DatabaseError.from(error);
  return { message, code };
}

function send(message: FromWorker): void {
  self.postMessage(message);
}
