import {
  ApiException,
  isSessionExpired,
  SessionChangedException,
  SessionOverException,
} from '#api/client/errors.ts';
import { AuthorizedAccessToken, type AuthorizedRunner } from './authorized-access-token.ts';
import { CurrentSession } from './current-session.ts';
import type { SecureSessionStore, StoredAuthSession } from './secure-session-store.ts';
import { type RefreshSession, SessionRefresh } from './session-refresh.ts';

const refreshMarginMs = 60_000;

/** With which token each refused request of a signed-in call was sent. */
type UsedTokens = WeakMap<ApiException, string>;

/**
 * Returns valid access tokens of the person who is signed in.
 *
 * ```ts
 * await accessTokens.authorized((token) => api.listOrders(token, { page: 1 }));
 * ```
 */
export class RefreshingAccessTokenProvider {
  readonly #current: CurrentSession;
  readonly #refresh: SessionRefresh;

  constructor(store: SecureSessionStore, refreshSession: RefreshSession) {
    this.#current = new CurrentSession(store);
    this.#refresh = new SessionRefresh(store, this.#current, refreshSession);
  }

  /** Calls the listener when the backend has ended the sign-in, until the returned function is called. */
  get onSessionEnded() {
    return this.#current.onEnded;
  }

  /** A token that stays valid for at least a minute. */
  async getAccessToken() {
    const session = await this.#current.require();
    const goodFor = session.accessTokenExpiresAt.getTime() - Date.now();
    return goodFor > refreshMarginMs ? session.accessToken : this.#renew(session);
  }

  /** A new token in place of the stored one, which was rejected. */
  async refreshAccessToken() {
    return this.#renew(await this.#current.require());
  }

  /**
   * Runs an action with a valid token, and once more with a new one when the backend rejects the first. The
   * result is returned only if the sign-in that it was loaded for is still the current one.
   */
  readonly authorized: AuthorizedRunner = async (action) => {
    const session = await this.#current.require();
    const usedTokens: UsedTokens = new WeakMap();
    const run = this.#runnerFor(session, usedTokens);
    for (let repeated = false; ; repeated = true) {
      try {
        return await run(action);
      } catch (error) {
        if (!(error instanceof ApiException && usedTokens.has(error))) throw error;
        const stored = await this.#current.check(session, error.effect);
        const isOutdated = stored.accessToken !== usedTokens.get(error);
        if (repeated || !error.isAccessTokenRejected) throw this.#giveUp(session, error, isOutdated);
        if (!isOutdated) await this.#renew(stored);
      }
    }
  };

  /** Runs a call or a part of it, with the freshest token and only while its sign-in lasts. Repeats nothing. */
  #runnerFor(session: StoredAuthSession, usedTokens: UsedTokens) {
    const run: AuthorizedRunner = async (action) => {
      const token = await this.getAccessToken();
      await this.#current.check(session);
      const result = await action(new AuthorizedAccessToken(token, run)).catch((error) => {
        const isAnswer = error instanceof ApiException && !(error instanceof SessionOverException);
        if (isAnswer && !usedTokens.has(error)) usedTokens.set(error, token);
        throw error;
      });
      // What was asked for may be done all the same.
      await this.#current.check(session, 'unknown');
      return result;
    };
    return run;
  }

  /** The error that the caller gets after a refusal that no new token can solve. */
  #giveUp(session: StoredAuthSession, error: ApiException, isOutdated: boolean) {
    if (error.isAccessTokenRejected && isOutdated) return new SessionChangedException();
    if (isSessionExpired(error)) this.#current.markExpired(session);
    return error;
  }

  async #renew(session: StoredAuthSession) {
    const { accessToken } = await this.#refresh.renew(session);
    await this.#current.check(session);
    return accessToken;
  }
}
