import { SessionChangedException, SessionExpiredException } from '#api/client/errors.ts';
import { withTimeLimit } from '#core/errors/time-limit.ts';
import { SingleFlight } from '#runtime/async/single-flight.ts';
import { Broadcast } from '#runtime/broadcast.ts';
import type { Effect } from '#runtime/providers/index.ts';
import { type SecureSessionStore, type StoredAuthSession, sameSession } from './secure-session-store.ts';

const readLimitMs = 8_000;

/** Lets a signed-in operation check, after each of its waits, that its sign-in is still the stored one. */
export class CurrentSession {
  readonly #store: SecureSessionStore;
  readonly #reading = new SingleFlight<StoredAuthSession | undefined>();
  readonly #endings = new Broadcast();
  #expired?: StoredAuthSession;

  /** Calls the listener when the backend has ended the sign-in, until the returned function is called. */
  readonly onEnded = this.#endings.listen;

  constructor(store: SecureSessionStore) {
    this.#store = store;
  }

  /** The stored session; fails when nobody is signed in. */
  async require(effect?: Effect) {
    const session = await this.#reading.run(() => withTimeLimit(readLimitMs, this.#store.read()));
    if (!session || (this.#expired && sameSession(session, this.#expired)))
      throw new SessionExpiredException(effect);
    return session;
  }

  /**
   * The stored session, perhaps with newer tokens; fails when it isn't the same sign-in any more. `effect` says what that
   * means for the operation.
   */
  async check(session: StoredAuthSession, effect?: Effect) {
    const stored = await this.require(effect);
    if (!sameSession(stored, session)) throw new SessionChangedException(effect);
    return stored;
  }

  /** The backend has ended this sign-in: from now on it counts as none, though it is still stored. */
  markExpired(session: StoredAuthSession) {
    const isKnown = this.#expired !== undefined && sameSession(session, this.#expired);
    this.#expired = session;
    if (!isKnown) this.#endings.emit();
  }
}
