import type { RealtimeConnectionManager } from './realtime-connection-manager.ts';
import type { RealtimeSocketLease } from './realtime-socket-lease.ts';

/** The one lease that a realtime client holds on its namespace. */
export class HeldLease {
  readonly #manager: Pick<RealtimeConnectionManager, 'acquire'>;
  readonly #namespace: string;
  readonly #register: (lease: RealtimeSocketLease) => void;
  #lease: RealtimeSocketLease | undefined;

  constructor(
    manager: Pick<RealtimeConnectionManager, 'acquire'>,
    namespace: string,
    register: (lease: RealtimeSocketLease) => void,
  ) {
    this.#manager = manager;
    this.#namespace = namespace;
    this.#register = register;
  }

  get current() {
    return this.#lease;
  }

  connect(force: boolean) {
    if (this.#lease?.active) {
      this.#lease.connect({ force });
      return;
    }
    this.disconnect();
    const lease = this.#manager.acquire(this.#namespace);
    this.#register(lease);
    this.#lease = lease;
    lease.connect();
  }

  disconnect() {
    this.#lease?.dispose();
    this.#lease = undefined;
  }
}
