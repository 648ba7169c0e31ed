import { DataFormatException } from '#api/client/errors.ts';
import { withTimeLimit } from '#core/errors/time-limit.ts';
import type { SecureStorage } from '#platform/secure-storage/index.ts';
import { SerialQueue } from '#runtime/async/serial-queue.ts';
import { decodeSession, encodeSession, type StoredAuthSession, sameSession } from './stored-auth-session.ts';

const key = 'auth.session.v2';
const readLimitMs = 8_000;

/** The one source of truth for who is signed in. Operations take effect in the order of their calls. */
export class SecureSessionStore {
  private readonly storage: SecureStorage;
  private readonly queue = new SerialQueue();

  constructor(storage: SecureStorage) {
    this.storage = storage;
  }

  read() {
    return this.queue.run(() => this.load());
  }

  write(session: StoredAuthSession) {
    return this.queue.run(() => this.storage.write(key, encodeSession(session)));
  }

  /**
   * Puts a session in the place of the expected one, or nothing, which signs out. Answers false, and changes
   * nothing, when another sign-in is stored by now; a replacement also needs the tokens to be the expected ones.
   */
  replaceIfCurrent(expected: StoredAuthSession, replacement?: StoredAuthSession) {
    return this.queue.run(async () => {
      const stored = await this.load();
      if (!stored || !sameSession(stored, expected)) return false;
      if (!replacement) await this.storage.delete(key);
      else if (stored.refreshToken !== expected.refreshToken) return false;
      else await this.storage.write(key, encodeSession(replacement));
      return true;
    });
  }

  /**
   * A read that doesn't answer is given up, so that a new sign-in can still be stored. It fails the operation
   * that it belongs to, which therefore writes nothing later. Writes are always waited for.
   */
  private async load() {
    const stored = await withTimeLimit(readLimitMs, this.storage.read(key));
    if (stored === undefined) return undefined;
    try {
      return decodeSession(stored);
    } catch (error) {
      if (!(error instanceof DataFormatException)) throw error;
      // Nobody can read this value any more: the person has to sign in again.
      await this.storage.delete(key);
      return undefined;
    }
  }
}
