/*
 * Answers the page's requests to the database, each with one `done` or `failed` message that
 * carries the request's id. An `open` has to come first; a follow then also sends results under
 * its own number, apart from the answers. The open file, the running follows and the timer for
 * tidying up are shared by all requests.
 */
import { type DatabaseFile, openDatabaseFile } from './database-file.ts';
import { RowSender, type Transfer, transferFor } from './row-transfer.ts';
import { DatabaseError, type StopFollowing } from './sql-connection.ts';
import type { Answers, FromWorker, SqlFailure, ToWorker } from './worker-protocol.ts';

/**
 * Unset before `open` and again after `close`. Until it is set, any other request fails, a second
 * `close` included.
 */
let file: DatabaseFile | undefined;
const follows = new Map<number, Transfer<RowSender> & { readonly stop: StopFollowing }>();

const restMs = 1000;
let rest: ReturnType<typeof setTimeout>;

self.onmessage = async ({ data: request }: MessageEvent<ToWorker>) => {
  const { id } = request;
  // Tidying up waits for a pause: after answers at 0 and 600 ms it runs at 1600 ms, not at 1000.
  clearTimeout(rest);
  try {
    send({ type: 'done', id, answer: await answerTo(request) });
  } catch (error) {
    send({ type: 'failed', id, error: failureOf(error) });
  }
  rest = setTimeout(tidyUp, restMs);
};

function tidyUp() {
  try {
    file?.engine.tidyUp();
  } catch {
    // Everything is in the log still, and some later time will do.
  }
}

async function answerTo(request: ToWorker): Promise<Answers[keyof Answers]> {
  if (request.type === 'open') {
    file = await openDatabaseFile(request);
    return { hasLostFile: file.hasLostFile };
  }
  if (file === undefined) throw new DatabaseError('The database is not open', 21);
  const { engine } = file;
  switch (request.type) {
    case 'execute':
      return engine.execute(request.sql, request.parameters);
    case 'batch':
      return engine.batch(request.statements);
    case 'follow': {
      const { follow, queries } = request;
      const transfer = transferFor(follows.values(), queries, () => new RowSender());
      const stop = engine.follow(queries, {
        results: (results) => send({ type: 'results', follow, results: transfer.rows.send(results) }),
        error: (error) => send({ type: 'followFailed', follow, error: failureOf(error) }),
      });
      // Stored only once the engine has accepted the follow, so one that throws leaves no entry
      // behind.
      follows.set(follow, { ...transfer, stop });
      return undefined;
    }
    case 'unfollow':
      // A number that isn't known, or was stopped before, is no error.
      follows.get(request.follow)?.stop();
      follows.delete(request.follow);
      return undefined;
    case 'close':
      file.close();
      file = undefined;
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
