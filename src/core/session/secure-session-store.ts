import type { AuthTokenResult } from '#api/auth-models.ts';
import { DataFormatException } from '#api/client/errors.ts';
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
import { withTimeLimit } from '#core/errors/time-limit.ts';
import type { SecureStorage } from '#platform/secure-storage/index.ts';
import { SerialQueue } from '#runtime/async/serial-queue.ts';

/** Who is signed in, as it is kept across launches. */
export const StoredAuthSession = record({
  accessToken: text,
  refreshToken: text,
  accessTokenExpiresAt: timestamp,
  accountId: text,
  /** Identifies this sign-in. A new one has none yet: its first refresh token is used instead. */
  sessionKey: optional(text),
  /** A refresh that has started and whose result isn't stored yet. */
  refreshRequestId: optional(text),
  roles: withDefault(list(text), []),
});
export type StoredAuthSession = ModelOf<typeof StoredAuthSession>;

export const sessionKeyOf = (session: StoredAuthSession) => session.sessionKey ?? session.refreshToken;

/** Whether both come from one sign-in, whatever tokens it holds by now. */
export function sameSession(one: StoredAuthSession, other: StoredAuthSession) {
  return one.accountId === other.accountId && sessionKeyOf(one) === sessionKeyOf(other);
}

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

const readLimitMs = 8_000;

/** The one source of truth for who is signed in. Operations take effect in the order of their calls. */
export class SecureSessionStore {
  readonly #storage: SecureStorage;
  readonly #key: string;
  readonly #queue = new SerialQueue();

  constructor(storage: SecureStorage, key = 'auth.session.v2') {
    this.#storage = storage;
    this.#key = key;
  }

  read() {
    return this.#queue.run(() => this.#load());
  }

  write(session: StoredAuthSession) {
    return this.#queue.run(() => this.#storage.write(this.#key, encodeSession(session)));
  }

  /**
   * Replaces the expected session, or removes it, which signs out. Returns false, and changes nothing, when
   * another sign-in is stored by now; a replacement also needs the tokens to be the expected ones.
   */
  replaceIfCurrent(expected: StoredAuthSession, replacement?: StoredAuthSession) {
    return this.#queue.run(async () => {
      const stored = await this.#load();
      if (!stored || !sameSession(stored, expected)) return false;
      if (!replacement) await this.#storage.delete(this.#key);
      else if (stored.refreshToken !== expected.refreshToken) return false;
      else await this.#storage.write(this.#key, encodeSession(replacement));
      return true;
    });
  }

  /** Removes the stored session and returns it. `prepare` runs before that, while nothing can renew its tokens. */
  remove(prepare: (session: StoredAuthSession) => Promise<unknown>) {
    return this.#queue.run(async () => {
      const stored = await this.#load();
      if (!stored) return undefined;
      await prepare(stored);
      await this.#storage.delete(this.#key);
      return stored;
    });
  }

  /**
   * A read that doesn't answer is given up, so that a new sign-in can still be stored. It fails the operation
   * that it belongs to, which therefore writes nothing later. Writes are always waited for.
   */
  async #load() {
    const stored = await withTimeLimit(readLimitMs, this.#storage.read(this.#key));
    if (stored === undefined) return undefined;
    try {
      return StoredAuthSession.fromJson(parseJson(stored));
    } catch (error) {
      if (!(error instanceof DataFormatException)) throw error;
      // Nobody can read this value any more: the person has to sign in again.
      await this.#storage.delete(this.#key);
      return undefined;
    }
  }
}

function encodeSession(session: StoredAuthSession) {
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
