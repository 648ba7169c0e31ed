import { Broadcast } from '#runtime/broadcast.ts';
import { type HostError, HostMethodMissing } from './host.ts';

interface Channel {
  readonly events: Broadcast<never>;
  readonly errors: Broadcast<HostError>;
}

/** What has come in from a host: events go to every listener, calls to the latest handler. */
export class Incoming {
  readonly #channels = new Map<string, Channel>();
  readonly #handlers = new Map<string, ((...args: never) => unknown)[]>();

  listen(channel: string, onEvent: (event: never) => void, fail?: (error: HostError) => void): () => void {
    const { events, errors } = this.#channel(channel);
    const stopEvents = events.listen(onEvent);
    const stopErrors = fail && errors.listen(fail);
    return () => {
      stopEvents();
      stopErrors?.();
    };
  }

  handle(channel: string, method: string, handler: (...args: never) => unknown): () => void {
    const key = `${channel} ${method}`;
    this.#handlers.set(key, [...(this.#handlers.get(key) ?? []), handler]);
    return () => {
      this.#handlers.set(key, this.#handlers.get(key)?.filter((other) => other !== handler) ?? []);
    };
  }

  event(channel: string, event: unknown): void {
    this.#channel(channel).events.emit(event as never);
  }

  eventError(channel: string, error: HostError): void {
    this.#channel(channel).errors.emit(error);
  }

  async call(channel: string, method: string, args: readonly unknown[]): Promise<unknown> {
    const handler = this.#handlers.get(`${channel} ${method}`)?.at(-1);
    if (handler === undefined) throw new HostMethodMissing(channel, method);
    return handler(...(args as never));
  }

  #channel(name: string): Channel {
    const channel = this.#channels.get(name) ?? { events: new Broadcast(), errors: new Broadcast() };
    this.#channels.set(name, channel);
    return channel;
  }
}
