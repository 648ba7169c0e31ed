import {
  ApiException,
  isSessionExpired,
  SessionChangedException,
  SessionExpiredException,
} from '#api/client/errors.ts';
import { SingleFlight } from '#runtime/async/single-flight.ts';
import type { CurrentSession } from './current-session.ts';
import {
  type SecureSessionStore,
  type StoredAuthSession,
  sameSession,
  sessionKeyOf,
} from './secure-session-store.ts';

/**
 * Requests new tokens from the backend. The same request id returns the same answer again. The session that is
 * returned needs neither a session key nor a request id.
 */
export type RefreshSession = (refreshToken: string, refreshRequestId: string) => Promise<StoredAuthSession>;

/**
 * Exchanges the tokens of the stored session, one exchange at a time.
 *
 * A refresh token works once, so its successor must not get lost. Before the backend is asked, the id of the
 * request is stored: if the app dies before it has stored the answer, the next launch sends the same id and
 * gets the same answer. If only the storing fails, the answer waits here for the next attempt.
 */
export class SessionRefresh {
  readonly #store: SecureSessionStore;
  readonly #current: CurrentSession;
  readonly #refreshSession: RefreshSession;
  #running?: { signIn: StoredAuthSession; flight: SingleFlight<StoredAuthSession> };
  #unstored?: { previous: StoredAuthSession; next: StoredAuthSession };

  constructor(store: SecureSessionStore, current: CurrentSession, refreshSession: RefreshSession) {
    this.#store = store;
    this.#current = current;
    this.#refreshSession = refreshSession;
  }

  /** The session with newer tokens than this one has; somebody else may have fetched them already. */
  renew(session: StoredAuthSession) {
    if (!this.#running || !sameSession(this.#running.signIn, session)) {
      this.#running = { signIn: session, flight: new SingleFlight() };
    }
    return this.#running.flight.run(() => this.#exchange(session));
  }

  async #exchange(session: StoredAuthSession) {
    const stored = await this.#current.check(session);
    const unstored = this.#unstored;
    this.#unstored = undefined;
    if (unstored && stored.refreshToken === unstored.previous.refreshToken) {
      return this.#storeGranted(unstored.previous, unstored.next);
    }
    if (stored.refreshToken !== session.refreshToken) return stored;

    const { refreshRequestId = crypto.randomUUID() } = stored;
    const previous = { ...stored, refreshRequestId };
    if (!stored.refreshRequestId) await this.#replace(stored, previous);

    const granted = await this.#ask(previous);
    if (granted.accountId !== previous.accountId) throw new SessionExpiredException();
    const next = { ...granted, sessionKey: sessionKeyOf(previous), refreshRequestId: undefined };
    return this.#storeGranted(previous, next);
  }

  async #ask(session: StoredAuthSession & { refreshRequestId: string }) {
    try {
      return await this.#refreshSession(session.refreshToken, session.refreshRequestId);
    } catch (error) {
      if (error instanceof ApiException) {
        await this.#current.check(session);
        if (isSessionExpired(error)) this.#current.markExpired(session);
      }
      throw error;
    }
  }

  async #storeGranted(previous: StoredAuthSession, next: StoredAuthSession) {
    try {
      await this.#replace(previous, next);
      return next;
    } catch (error) {
      if (!(error instanceof ApiException)) this.#unstored = { previous, next };
      throw error;
    }
  }

  async #replace(expected: StoredAuthSession, replacement: StoredAuthSession) {
    if (await this.#store.replaceIfCurrent(expected, replacement)) return;
    await this.#current.check(expected);
    throw new SessionChangedException();
  }
}
