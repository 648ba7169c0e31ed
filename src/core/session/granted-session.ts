import type { AuthTokenResult } from '#api/auth-models.ts';
import type { StoredAuthSession } from './stored-auth-session.ts';

/** The session that the backend has just granted. */
export function grantedSession({
  accessToken,
  refreshToken,
  expiresIn,
  account,
}: AuthTokenResult): StoredAuthSession {
  return {
    accessToken,
    refreshToken,
    accessTokenExpiresAt: new Date(Date.now() + expiresIn * 1000),
    accountId: account.id,
    roles: account.roles,
  };
}
