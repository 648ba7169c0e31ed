import type { Manager, Socket } from 'socket.io-client';
import type { RealtimeAccount } from './realtime-account.ts';
import { type Greeting, type LeasedNamespace, RealtimeSocketLease } from './realtime-socket-lease.ts';
import type { Reauthentication } from './reauthentication.ts';

/** What a namespace needs of the connection that carries it. */
export interface NamespaceOwner {
  readonly account: RealtimeAccount;
  readonly reauthentication: Reauthentication;
  greeted(): void;
  released(): void;
}

/** One namespace of the realtime socket, shared by its leases. */
export class RealtimeNamespace implements LeasedNamespace {
  readonly socket: Socket;
  readonly readyEvent: string;
  greeting: Greeting | undefined;
  readonly #owner: NamespaceOwner;
  readonly #leases = new Set<RealtimeSocketLease>();
  #latestHandshake = 0;
  #sentToken: string | undefined;

  constructor(name: string, connection: Manager, owner: NamespaceOwner) {
    const subject = name === '/orders' ? 'order' : 'conversation';
    this.#owner = owner;
    this.readyEvent = `${subject}.ready`;
    // Called before each CONNECT, so each one carries the token of its moment.
    this.socket = connection.socket(name, { auth: (send) => void this.#authenticate(send) });

    this.socket.on('connect_error', () => {
      // After a lost connection the socket stays active and comes back by itself; a refusal ends it.
      if (!this.socket.active) this.#tokenRejected();
    });
    this.socket.on('disconnect', (reason) => {
      this.greeting = undefined;
      if (reason === 'io server disconnect') owner.reauthentication.endedByServer();
    });
    this.socket.on(this.readyEvent, (payload: unknown) => {
      this.greeting = { payload, receivedAt: Date.now() };
      owner.greeted();
    });
    this.socket.on(`${subject}.error`, (payload: unknown) => {
      if (Object(payload).code === 'ACCESS_TOKEN_INVALID') this.#tokenRejected();
    });
  }

  get inUse() {
    return this.#leases.size > 0;
  }

  lease() {
    const lease = new RealtimeSocketLease(this);
    this.#leases.add(lease);
    return lease;
  }

  release(lease: RealtimeSocketLease) {
    this.#leases.delete(lease);
    this.#owner.released();
    // Not at once: a client may change its lease for a new one, and the server hangs up on whoever leaves a namespace
    // and enters it again in the same moment.
    queueMicrotask(() => {
      if (!this.inUse) this.pause();
    });
  }

  connect() {
    // Not in the middle of an event: while it reports a loss, the connection doesn't know yet that it will come
    // back by itself. Opened there, it would never come back again.
    queueMicrotask(() => {
      if (this.inUse && !this.#owner.reauthentication.takesOver()) this.open();
    });
  }

  /** Connects the socket unless it is connected or on its way: a second CONNECT makes the server hang up. */
  open() {
    const { active, io } = this.socket;
    const onItsWay = active && (io._readyState !== 'closed' || io._reconnecting);
    if (!onItsWay) this.socket.connect();
  }

  pause() {
    this.#latestHandshake += 1;
    this.greeting = undefined;
    this.socket.disconnect();
  }

  /** Ends all leases for good. Their clients get no more events, not even that the socket disconnects. */
  end() {
    for (const lease of this.#leases) lease.invalidate();
    this.#leases.clear();
    this.socket.off();
    this.pause();
  }

  async #authenticate(send: (credentials: object) => void) {
    const handshake = ++this.#latestHandshake;
    const isCurrent = () => handshake === this.#latestHandshake && this.socket.io._readyState === 'open';
    try {
      const credentials = await this.#owner.account.credentials();
      if (!isCurrent()) return;
      this.#sentToken = credentials.token;
      send(credentials);
    } catch (error) {
      if (isCurrent()) this.#owner.reauthentication.handshakeFailed(error);
    }
  }

  #tokenRejected() {
    if (this.#sentToken) this.#owner.reauthentication.rejected(this.#sentToken);
  }
}
