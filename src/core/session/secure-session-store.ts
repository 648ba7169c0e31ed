import type { SecureStorage } from '#platform/secure-storage/secure-storage.ts';
import { decodeSession, encodeSession, type StoredAuthSession, sameSession } from './stored-auth-session.ts';

const key = 'auth.session.v2';

/** The one source of truth for who is signed in. Operations take effect in the order of their calls. */
export class SecureSessionStore {
  private readonly storage: SecureStorage;
  private tail: Promise<unknown> = Promise.resolve();

  constructor(storage: SecureStorage) {
    this.storage = storage;
  }

  read() {
    return this.inTurn(() => this.load());
  }

  write(session: StoredAuthSession) {
    return this.inTurn(() => this.storage.write(key, encodeSession(session)));
  }

  /**
   * Puts a session in the place of the expected one, or nothing, which signs out. Answers false, and changes
   * nothing, when another sign-in is stored by now; a replacement also needs the tokens to be the expected ones.
   */
  replaceIfCurrent(expected: StoredAuthSession, replacement?: StoredAuthSession) {
    return this.inTurn(async () => {
      const stored = await this.load();
      if (!stored || !sameSession(stored, expected)) return false;
      if (!replacement) await this.storage.delete(key);
      else if (stored.refreshToken !== expected.refreshToken) return false;
      else await this.storage.write(key, encodeSession(replacement));
      return true;
    });
  }

  private async load() {
    const text = await this.storage.read(key);
    return text === undefined ? undefined : decodeSession(text);
  }

  private inTurn<T>(operation: () => Promise<T>) {
    const result = this.tail.then(operation);
    this.tail = result.catch(() => {});
    return result;
  }
}
