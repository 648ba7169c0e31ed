import type { SecureStorage } from '#platform/secure-storage/index.ts';
import { SerialQueue } from '#runtime/async/serial-queue.ts';
import { randomToken } from './random-token.ts';

const key = 'accountCancellation.receiptToken';

/**
 * The token that is sent with the request to cancel an account. It identifies that request when nobody is signed in any
 * more, and belongs to the device, not to an account.
 */
export class SecureAccountCancellationReceiptStore {
  readonly #storage: SecureStorage;
  /** Two first calls at once must not send one token and store another. */
  readonly #queue = new SerialQueue();

  constructor(storage: SecureStorage) {
    this.#storage = storage;
  }

  getOrCreate(): Promise<string> {
    return this.#queue.run(async () => {
      const stored = await this.#storage.read(key);
      if (stored) return stored;
      const created = randomToken(32);
      await this.#storage.write(key, created);
      return created;
    });
  }

  read(): Promise<string | undefined> {
    return this.#queue.run(() => this.#storage.read(key));
  }

  clear(): Promise<void> {
    return this.#queue.run(() => this.#storage.delete(key));
  }
}
