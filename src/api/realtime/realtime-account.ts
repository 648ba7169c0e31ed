import { SessionChangedException, SessionExpiredException } from '#api/client/errors.ts';
import type { readInstalledAppVersion } from '#core/config/installed-app-version.ts';
import type { RefreshingAccessTokenProvider } from '#core/session/refreshing-access-token-provider.ts';
import {
  type SecureSessionStore,
  type StoredAuthSession,
  sameSession,
} from '#core/session/secure-session-store.ts';

/** Where the socket learns who is signed in and what to show the server. */
export interface RealtimeIdentitySources {
  readonly sessionStore: Pick<SecureSessionStore, 'read'>;
  readonly tokenProvider: Pick<RefreshingAccessTokenProvider, 'getAccessToken' | 'refreshAccessToken'>;
  readonly readVersion: typeof readInstalledAppVersion;
}

/** What a namespace shows the server when it connects. */
interface RealtimeCredentials {
  readonly token: string;
  readonly appVersion?: string;
  readonly buildNumber?: number;
}

/** The account that the socket speaks for. It holds on to one sign-in and never speaks for a later one. */
export class RealtimeAccount {
  readonly #accountId: string;
  readonly #sources: RealtimeIdentitySources;
  #signIn: StoredAuthSession | undefined;

  constructor(accountId: string, sources: RealtimeIdentitySources) {
    this.#accountId = accountId;
    this.#sources = sources;
  }

  credentials(): Promise<RealtimeCredentials> {
    return this.#whileSignedIn(async () => {
      const token = await this.#sources.tokenProvider.getAccessToken();
      const version = await this.#sources.readVersion().catch(() => undefined);
      return { token, ...(version && { appVersion: version.versionName, buildNumber: version.buildNumber }) };
    });
  }

  /** Sees to it that the next credentials hold another token than the rejected one, if there is one. */
  renewToken(rejected: () => string | undefined): Promise<void> {
    return this.#whileSignedIn(async () => {
      const { tokenProvider } = this.#sources;
      if ((await tokenProvider.getAccessToken()) === rejected()) await tokenProvider.refreshAccessToken();
    });
  }

  async #whileSignedIn<T>(action: () => Promise<T>): Promise<T> {
    await this.#requireSignIn();
    const result = await action();
    await this.#requireSignIn();
    return result;
  }

  async #requireSignIn() {
    const stored = await this.#sources.sessionStore.read();
    if (!stored) throw new SessionExpiredException();
    if (stored.accountId === this.#accountId) this.#signIn ??= stored;
    if (!this.#signIn || !sameSession(stored, this.#signIn)) throw new SessionChangedException();
  }
}
