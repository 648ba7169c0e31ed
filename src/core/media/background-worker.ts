import { ApiConnectionException } from '#api/client/errors.ts';
import { SerialQueue } from '#runtime/async/serial-queue.ts';

/** A worker's answer to one request: its result, or the text of its error. */
export type WorkerAnswer<Result> = { readonly result: Result } | { readonly failure: string };

/** The page's end of a worker that answers requests in turn; `answerRequests` is the other end. */
export class BackgroundWorker<Request, Result> {
  readonly #worker: Worker;
  readonly #requests = new SerialQueue();

  constructor(worker: Worker) {
    this.#worker = worker;
  }

  ask(request: Request): Promise<Result> {
    return this.#requests.run(() => this.#exchange(request));
  }

  /** Ends the worker at once, whatever it is doing. */
  close() {
    this.#worker.terminate();
  }

  #exchange(request: Request) {
    return new Promise<Result>((resolve, reject) => {
      this.#worker.onmessage = ({ data }: MessageEvent<WorkerAnswer<Result>>) =>
        'failure' in data ? reject(new Error(data.failure)) : resolve(data.result);
      this.#worker.onerror = (event) => {
        event.preventDefault();
        // Without a message, its code could not be fetched.
        reject(
          event.message
            ? new Error(event.message)
            : new ApiConnectionException(undefined, { cause: event, effect: 'none' }),
        );
      };
      this.#worker.postMessage(request);
    });
  }
}
