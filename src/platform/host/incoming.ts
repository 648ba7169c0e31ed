import { reportUncaught } from '../report-uncaught.ts';
import { type HostError, HostMethodMissing } from './host.ts';

type Listener = {
  readonly hear: (event: never) => void;
  readonly fail: ((error: HostError) => void) | undefined;
};

/** What has come in from a host: events go to every listener, calls to the latest handler. */
export class Incoming {
  readonly #listeners = new Map<string, Set<Listener>>();
  readonly #handlers = new Map<string, ((...args: never) => unknown)[]>();

  listen(channel: string, hear: Listener['hear'], fail: Listener['fail']): () => void {
    const listener: Listener = { hear, fail };
    const listeners = this.#listeners.get(channel) ?? new Set();
    this.#listeners.set(channel, listeners.add(listener));
    return () => listeners.delete(listener);
  }

  handle(channel: string, method: string, handler: (...args: never) => unknown): () => void {
    const key = `${channel} ${method}`;
    this.#handlers.set(key, [...(this.#handlers.get(key) ?? []), handler]);
    return () => {
      this.#handlers.set(key, this.#handlers.get(key)?.filter((other) => other !== handler) ?? []);
    };
  }

  event(channel: string, event: unknown): void {
    this.#tell(channel, ({ hear }) => hear(event as never));
  }

  eventError(channel: string, error: HostError): void {
    this.#tell(channel, ({ fail }) => fail?.(error));
  }

  async call(channel: string, method: string, args: readonly unknown[]): Promise<unknown> {
    const handler = this.#handlers.get(`${channel} ${method}`)?.at(-1);
    if (handler === undefined) throw new HostMethodMissing(channel, method);
    return handler(...(args as never));
  }

  /** One listener's mistake must not keep the event from the others. */
  #tell(channel: string, tell: (listener: Listener) => void): void {
    for (const listener of [...(this.#listeners.get(channel) ?? [])]) {
      try {
        tell(listener);
      } catch (error) {
        reportUncaught(error);
      }
    }
  }
}
