import type { Manager } from 'socket.io-client';
import type { RealtimeAccount } from './realtime-account.ts';
import { type NamespaceOwner, RealtimeNamespace } from './realtime-namespace.ts';
import { Reauthentication } from './reauthentication.ts';

/** One life of the shared connection: from the first lease until the last one is released or the account changes. */
export class RealtimeConnection implements NamespaceOwner {
  readonly account: RealtimeAccount;
  readonly reauthentication = new Reauthentication({
    pause: () => {
      for (const namespace of this.#namespaces.values()) namespace.pause();
    },
    renewToken: (rejected) => this.account.renewToken(rejected),
    reconnect: () => {
      for (const namespace of this.#inUse()) namespace.open();
    },
  });
  readonly #socketManager: Manager;
  readonly #namespaces = new Map<string, RealtimeNamespace>();
  readonly #events: { ready(): void; unused(): void };

  constructor(account: RealtimeAccount, socketManager: Manager, events: { ready(): void; unused(): void }) {
    this.account = account;
    this.#socketManager = socketManager;
    this.#events = events;
  }

  lease(name: string) {
    const namespace = this.#namespaces.get(name) ?? new RealtimeNamespace(name, this.#socketManager, this);
    this.#namespaces.set(name, namespace);
    return namespace.lease();
  }

  /** Tries now what would wait for its next try, or for an answer to one that the old network has swallowed. */
  hurry() {
    const { _readyState, _reconnecting } = this.#socketManager;
    if (_readyState === 'open' || !_reconnecting) return;
    // Only a connection that nobody uses forgets how long it waits.
    for (const namespace of this.#inUse()) namespace.pause();
    for (const namespace of this.#inUse()) namespace.connect();
  }

  greeted() {
    if (!this.#inUse().every((namespace) => namespace.greeting)) return;
    this.reauthentication.allReady();
    this.#events.ready();
  }

  released() {
    if (this.#inUse().length === 0) this.#events.unused();
  }

  end() {
    this.reauthentication.stop();
    for (const namespace of this.#namespaces.values()) namespace.end();
  }

  #inUse() {
    return [...this.#namespaces.values()].filter((namespace) => namespace.inUse);
  }
}
