import type { Socket } from 'socket.io-client';
import { Broadcast } from '#runtime/broadcast.ts';

/** What a lease sees of the namespace that it shares with others. */
export interface LeasedNamespace {
  readonly socket: Socket;
  readonly readyEvent: string;
  /** The server's last greeting, while it holds. */
  readonly greeting: Greeting | undefined;
  connect(): void;
  release(lease: RealtimeSocketLease): void;
}

/** With it the server says that a namespace is ready. */
export interface Greeting {
  readonly payload: unknown;
  readonly receivedAt: number;
}

/**
 * A client's share in a namespace of the realtime socket: it keeps the namespace connected until it is disposed
 * of. A change of account ends every lease; all that is called afterwards does nothing.
 */
export class RealtimeSocketLease {
  readonly #namespace: LeasedNamespace;
  readonly #events = new Map<string, Broadcast<unknown>>();
  #isActive = true;
  #connectRequested = false;

  constructor(namespace: LeasedNamespace) {
    this.#namespace = namespace;
  }

  get active() {
    return this.#isActive;
  }

  on(name: string, handler: (payload: unknown) => void) {
    if (!this.#isActive) return;
    const event = this.#events.get(name) ?? new Broadcast();
    if (!this.#events.has(name)) this.#namespace.socket.on(name, event.emit);
    this.#events.set(name, event);
    // Another handler may end the lease while the event is under way.
    event.listen((payload) => {
      if (this.#isActive) handler(payload);
    });
  }

  onConnect(handler: () => void) {
    this.on('connect', handler);
  }

  onConnectError(handler: (error: unknown) => void) {
    this.on('connect_error', handler);
  }

  onDisconnect(handler: (reason: unknown) => void) {
    this.on('disconnect', handler);
  }

  /**
   * Asks for the connection. A client that joins a namespace which is already up gets `connect` and the greeting
   * once for itself, after the current event; `force` repeats them.
   */
  connect({ force = false } = {}) {
    if (!this.#isActive) return;
    const joins = !this.#connectRequested;
    this.#connectRequested = true;
    if (this.#namespace.socket.connected && (force || joins)) queueMicrotask(() => this.#replay());
    this.#namespace.connect();
  }

  /** Confirms that an alert was shown. Gets lost when the namespace isn't connected at this moment. */
  sendVolatile(payload: unknown) {
    const { socket } = this.#namespace;
    if (this.#isActive && socket.connected) socket.volatile.emit('order.alertPosted', payload);
  }

  /** The server's time in milliseconds since 1970, while the namespace is ready. */
  get serverTimeMs(): number | undefined {
    const { greeting, socket } = this.#namespace;
    if (!this.#isActive || !socket.connected || !greeting) return undefined;
    const { serverTimeMs } = Object(greeting.payload) as { serverTimeMs?: unknown };
    if (!Number.isInteger(serverTimeMs)) return undefined;
    return (serverTimeMs as number) + Date.now() - greeting.receivedAt;
  }

  dispose() {
    if (!this.#isActive) return;
    this.invalidate();
    this.#namespace.release(this);
  }

  /** Ends the lease without a word to the namespace, which is going too. */
  invalidate() {
    this.#isActive = false;
    for (const [name, event] of this.#events) this.#namespace.socket.off(name, event.emit);
    this.#events.clear();
  }

  #replay() {
    if (!this.#namespace.socket.connected) return;
    this.#events.get('connect')?.emit(undefined);
    const { greeting, readyEvent } = this.#namespace;
    if (greeting) this.#events.get(readyEvent)?.emit(greeting.payload);
  }
}
