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

/**
 * Informs the backend that a session has ended on this device, also when the network is gone or the access token has
 * expired at that moment. Until the backend has accepted or refused it, the tokens stay in an encrypted store of their
 * own, which nothing else reads.
 */
export class PendingLogout {
  readonly #parts: Parts;
  readonly #ended: SecureSessionStore;
  readonly #accessTokens: RefreshingAccessTokenProvider;
  readonly #queue = new SerialQueue();
  #isWaitingForNetwork = false;

  constructor(parts: Parts) {
    this.#parts = parts;
    this.#ended = new SecureSessionStore(parts.storage, 'auth.endedSession');
    this.#accessTokens = new RefreshingAccessTokenProvider(this.#ended, parts.refreshSession);
  }

  /** To be called before the session is removed: the app may be closed at any moment after that. */
  async prepare(session: StoredAuthSession): Promise<void> {
    await this.#ended
      .write(session)
      .catch((error) => console.warn('The backend will not learn of this sign-out', error));
  }

  /** Sends what is still to be sent, if anything. After a failure it runs again when the network returns. */
  send(): Promise<void> {
    return this.#queue.run(async () => {
      const session = await this.#ended.read();
      if (!session) return;
      try {
        if (!(await this.#isInUse(session))) await this.#sendRequests();
      } catch (error) {
        if (!isRefusal(error)) {
          this.#sendWhenNetworkReturns();
          throw error;
        }
      }
      await this.#ended.replaceIfCurrent(session);
    });
  }

  /** True if the session couldn't be removed, or the app was closed just before that: the person is still signed in. */
  async #isInUse(session: StoredAuthSession) {
    const current = await this.#parts.sessions.read();
    return current !== undefined && sameSession(current, session);
  }

  #sendRequests() {
    return this.#accessTokens.authorized(({ value }) =>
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
