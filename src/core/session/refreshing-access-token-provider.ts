import { SessionExpiredException } from '#api/client/errors.ts';
import type { AuthorizedRunner } from './authorized-access-token.ts';
import type { SecureSessionStore } from './secure-session-store.ts';
import type { StoredAuthSession } from './stored-auth-session.ts';

export interface AccessTokenOptions {
  readonly store: SecureSessionStore;
  /**
   * Asks the backend for new tokens. The same request id asks for the same answer again. Its session key and
   * its request id are ignored.
   */
  readonly refreshSession: (refreshToken: string, refreshRequestId: string) => Promise<StoredAuthSession>;
}

/** Hands out valid access tokens of the person who is signed in. */
export class RefreshingAccessTokenProvider {
  readonly options: AccessTokenOptions;

  constructor(options: AccessTokenOptions) {
    this.options = options;
  }

  async getAccessToken(): Promise<string> {
    throw new SessionExpiredException();
  }

  async refreshAccessToken(): Promise<string> {
    throw new SessionExpiredException();
  }

  readonly authorized: AuthorizedRunner = async () => {
    throw new SessionExpiredException();
  };
}
