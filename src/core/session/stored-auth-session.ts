import {
  list,
  type ModelOf,
  optional,
  parseJson,
  record,
  text,
  timestamp,
  withDefault,
} from '#api/json/index.ts';

/** Who is signed in, as it is kept across launches. */
export const StoredAuthSession = record({
  accessToken: text,
  refreshToken: text,
  accessTokenExpiresAt: timestamp,
  accountId: text,
  /** Names this sign-in; a new one has none yet, and its first refresh token takes the place. */
  sessionKey: optional(text),
  /** A refresh that was begun and whose outcome isn't stored yet. */
  refreshRequestId: optional(text),
  roles: withDefault(list(text), []),
});
export type StoredAuthSession = ModelOf<typeof StoredAuthSession>;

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

export const decodeSession = (stored: string) => StoredAuthSession.fromJson(parseJson(stored));
