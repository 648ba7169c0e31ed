import { DataFormatException } from '#api/client/errors.ts';

/** Who is signed in, as it is kept across launches. */
export interface StoredAuthSession {
  readonly accessToken: string;
  readonly refreshToken: string;
  readonly accessTokenExpiresAt: Date;
  readonly accountId: string;
  /** Names this sign-in; a new one has none yet, and its first refresh token takes the place. */
  readonly sessionKey?: string;
  /** A refresh that was begun and whose outcome isn't stored yet. */
  readonly refreshRequestId?: string;
  readonly roles: readonly string[];
}

export const sessionKeyOf = (session: StoredAuthSession) => session.sessionKey ?? session.refreshToken;

/** Whether both come from one sign-in, whatever tokens it holds by now. */
export function sameSession(one: StoredAuthSession, other: StoredAuthSession) {
  return one.accountId === other.accountId && sessionKeyOf(one) === sessionKeyOf(other);
}

export function encodeSession(session: StoredAuthSession) {
  return JSON.stringify({
    accessToken: session.accessToken,
    refreshToken: session.refreshToken,
    accessTokenExpiresAt: session.accessTokenExpiresAt,
    accountId: session.accountId,
    sessionKey: sessionKeyOf(session),
    refreshRequestId: session.refreshRequestId ?? null,
    roles: session.roles,
  });
}

export function decodeSession(text: string): StoredAuthSession {
  throw new DataFormatException(text.slice(0, 0));
}
