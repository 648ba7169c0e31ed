import { ApiConnectionException, OperationTimeoutException } from './errors.ts';
import { ServerClock } from './server-clock.ts';

/**
 * One exchange with the backend, bounded in time. Each step that waits for the network goes through `wait`:
 * so a lost network looks like one, and not like a programming error.
 */
export class Exchange {
  readonly #timeoutMs: number;
  readonly #abort = new AbortController();
  #timer?: ReturnType<typeof setTimeout>;

  constructor(timeoutMs: number, signal?: AbortSignal) {
    this.#timeoutMs = timeoutMs;
    if (signal?.aborted) this.#abort.abort();
    signal?.addEventListener('abort', () => this.#abort.abort());
    this.restartTimeout();
  }

  async fetch(uri: string, request: RequestInit) {
    const started = performance.now();
    const wasOffline = isOffline();
    const response = await this.wait(
      fetch(uri, { ...request, cache: 'no-store', credentials: 'omit', signal: this.#abort.signal }),
    ).catch((error) => {
      // Without any network nothing has left the device.
      throw wasOffline && isOffline()
        ? new ApiConnectionException(undefined, { cause: error, effect: 'none' })
        : error;
    });
    synchronizeServerClock(response.headers, performance.now() - started);
    return response;
  }

  async wait<T>(step: Promise<T>) {
    try {
      return await step;
    } catch (cause) {
      if (this.#abort.signal.aborted)
        throw new OperationTimeoutException(this.#timeoutMs, '请求超时，请稍后重试');
      throw new ApiConnectionException(undefined, { cause });
    }
  }

  /** Something has arrived: for exchanges that may take long, as long as they move on. */
  restartTimeout() {
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => this.#abort.abort(), this.#timeoutMs);
  }

  /** Gives up what is still on its way. */
  end() {
    clearTimeout(this.#timer);
    this.#abort.abort();
  }
}

const isOffline = () => globalThis.navigator?.onLine === false;

/** An answer with an age may have waited in a cache on its way. */
function synchronizeServerClock(headers: Headers, roundTripMs: number) {
  const date = new Date(headers.get('date') ?? '');
  if (headers.has('age') || Number.isNaN(date.getTime())) return;
  ServerClock.instance.synchronize(date, roundTripMs);
}
