import { Manager } from 'socket.io-client';
import { SessionExpiredException } from '#api/client/errors.ts';
import { StateError } from '#core/errors/state-error.ts';
import { Broadcast } from '#runtime/broadcast.ts';
import { RealtimeAccount, type RealtimeIdentitySources } from './realtime-account.ts';
import { RealtimeConnection } from './realtime-connection.ts';
import type { RealtimeSocketLease } from './realtime-socket-lease.ts';

interface RealtimeConnectionManagerOptions extends RealtimeIdentitySources {
  readonly apiBaseUrl: string;
  /** Tests put a scripted transport here. */
  readonly transports?: NonNullable<ConstructorParameters<typeof Manager>[1]>['transports'];
}

const leastMsBetweenReturns = 30_000;

/**
 * Owns the one socket connection of the signed-in account. Its clients take leases on a namespace and never
 * touch a socket: the connection opens with the first lease that asks for it and closes with the last.
 */
export class RealtimeConnectionManager {
  readonly #options: RealtimeConnectionManagerOptions;
  #account: RealtimeAccount | undefined;
  #connection: RealtimeConnection | undefined;
  #closed = false;
  readonly #returns = new Broadcast();
  #lastReturnAt = Number.NEGATIVE_INFINITY;
  #nextReturn?: ReturnType<typeof setTimeout>;
  /** Calls the listener when the backend has answered a new connection, such as after an outage; at most every 30 s. */
  readonly onReady = this.#returns.listen;

  constructor(options: RealtimeConnectionManagerOptions) {
    this.#options = options;
  }

  /** Takes a share in a namespace, such as `/orders`. Nothing connects before the lease asks for it. */
  acquire(namespace: string): RealtimeSocketLease {
    if (this.#closed) throw new StateError('实时连接管理器已关闭');
    if (!this.#account) throw new SessionExpiredException();
    this.#connection ??= new RealtimeConnection(this.#account, this.#openSocketManager(), {
      ready: () => this.#announceReturn(),
      unused: () => this.#reset(),
    });
    return this.#connection.lease(namespace);
  }

  /** To be called whenever somebody signs in or out. It ends all leases, even when the account stays the same. */
  bindAccount(accountId: string | undefined) {
    this.#reset();
    this.#account = accountId === undefined ? undefined : new RealtimeAccount(accountId, this.#options);
  }

  /** To be called when the network has come back: a lost connection would wait up to 10 s for its next try. */
  hurry() {
    this.#connection?.hurry();
  }

  close() {
    this.#closed = true;
    clearTimeout(this.#nextReturn);
    this.bindAccount(undefined);
  }

  /** Everything that has failed is asked for then, which a connection that comes and goes mustn't do each second. */
  #announceReturn() {
    clearTimeout(this.#nextReturn);
    const announce = () => {
      this.#lastReturnAt = performance.now();
      this.#returns.emit();
    };
    const pauseMs = this.#lastReturnAt + leastMsBetweenReturns - performance.now();
    this.#nextReturn = setTimeout(announce, Math.max(0, pauseMs));
  }

  #reset() {
    const connection = this.#connection;
    this.#connection = undefined;
    connection?.end();
  }

  #openSocketManager() {
    return new Manager(new URL(this.#options.apiBaseUrl).origin, {
      transports: this.#options.transports ?? ['websocket'],
      autoConnect: false,
      reconnectionDelay: 1000,
      reconnectionDelayMax: 10_000,
    });
  }
}
