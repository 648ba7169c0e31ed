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
  /**
   * Calls that wait for their handler instead of being missed: whoever taps a notification while the app still starts
   * wants to see what it is about.
   */
  readonly #waiting = new Map<string, (readonly unknown[])[]>([
    ['cn.kestrafe.customer/getui_push notificationOpened', []],
  ]);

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
    for (const args of this.#waiting.get(key)?.splice(0) ?? []) handler(...(args as never));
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
    const key = `${channel} ${method}`;
    const handler = this.#handlers.get(key)?.at(-1);
    if (handler) return handler(...(args as never));
    const waiting = this.#waiting.get(key);
    if (waiting === undefined) throw new HostMethodMissing(channel, method);
    waiting.push(args);
    return undefined;
  }

  #channel(name: string): Channel {
    const channel = this.#channels.get(name) ?? { events: new Broadcast(), errors: new Broadcast() };
    this.#channels.set(name, channel);
    return channel;
  }
}
