import { ApiException } from '#api/client/errors.ts';
import type { NetworkRecoveryEvents } from '#core/network/network-recovery.ts';
import type { SecureStorage } from '#platform/secure-storage/index.ts';
import { SerialQueue } from '#runtime/async/serial-queue.ts';
import { RefreshingAccessTokenProvider } from './refreshing-access-token-provider.ts';
import { SecureSessionStore, type StoredAuthSession, sameSession } from './secure-session-store.ts';
import type { RefreshSession } from './session-refresh.ts';
import { tryAll } from './sign-out.ts';

interface Parts {
  readonly storage: SecureStorage;
  /** Holds the session that is in use. */
  readonly sessions: SecureSessionStore;
  readonly refreshSession: RefreshSession;
  readonly networkRecovery: NetworkRecoveryEvents;
  /** Sent one after another with an access token of the ended session. */
  readonly requests: readonly ((accessToken: string) => unknown)[];
}

/** Whoever is pushed out of them has signed out without a network after that many others. */
const mostEndedSessions = 5;

/** Where one ended session waits, with the way to renew its token. */
interface Place {
  readonly session: SecureSessionStore;
  readonly accessTokens: RefreshingAccessTokenProvider;
}

/**
 * Informs the backend that sessions have ended on this device, also when the network is gone or the access token has
 * expired at that moment. Until the backend has accepted or refused it, the tokens of each person stay in an encrypted
 * store of their own, which nothing else reads.
 */
export class PendingLogout {
  readonly #parts: Parts;
  readonly #places: readonly Place[];
  readonly #queue = new SerialQueue();
  #isWaitingForNetwork = false;

  constructor(parts: Parts) {
    this.#parts = parts;
    this.#places = Array.from({ length: mostEndedSessions }, (_, number) => {
      const session = new SecureSessionStore(parts.storage, `auth.endedSession${number}`);
      return { session, accessTokens: new RefreshingAccessTokenProvider(session, parts.refreshSession) };
    });
  }

  /** To be called before the session is removed: the app may be closed at any moment after that. */
  async prepare(session: StoredAuthSession): Promise<void> {
    try {
      const waiting = await Promise.all(this.#places.map((place) => place.session.read()));
      const free = waiting.findIndex((other) => !other || sameSession(other, session));
      await this.#places.at(free)?.session.write(session);
    } catch (error) {
      console.warn('The backend will not learn of this sign-out', error);
    }
  }

  /** Sends what is still to be sent, if anything. After a failure it runs again when the network returns. */
  send(): Promise<void> {
    return this.#queue.run(async () => {
      const outcomes = await Promise.allSettled(this.#places.map((place) => this.#sendFrom(place)));
      const failure = outcomes.find((outcome) => outcome.status === 'rejected');
      if (!failure) return;
      this.#sendWhenNetworkReturns();
      throw failure.reason;
    });
  }

  async #sendFrom(place: Place): Promise<void> {
    const session = await place.session.read();
    if (!session) return;
    try {
      if (!(await this.#isInUse(session))) await this.#sendRequests(place);
    } catch (error) {
      if (!isRefusal(error)) throw error;
    }
    await place.session.replaceIfCurrent(session);
  }

  /** True if the session couldn't be removed, or the app was closed just before that: the person is still signed in. */
  async #isInUse(session: StoredAuthSession) {
    const current = await this.#parts.sessions.read();
    return current !== undefined && sameSession(current, session);
  }

  #sendRequests({ accessTokens }: Place) {
    return accessTokens.authorized(({ value }) =>
      tryAll(
        this.#parts.requests.map((request) => async () => {
          try {
            await request(value);
          } catch (error) {
            if (!isRefusal(error) || error.isAccessTokenRejected) throw error;
          }
        }),
      ),
    );
  }

  #sendWhenNetworkReturns() {
    if (this.#isWaitingForNetwork) return;
    this.#isWaitingForNetwork = true;
    this.#parts.networkRecovery(() => void this.send().catch(() => {}));
  }
}

/** Whether the backend would refuse the same request again. Mostly it has already ended the session itself. */
function isRefusal(error: unknown): error is ApiException {
  return error instanceof ApiException && error.statusCode < 500 && ![408, 429].includes(error.statusCode);
}
