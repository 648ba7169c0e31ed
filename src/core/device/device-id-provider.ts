import type { SecureStorage } from '#platform/secure-storage/index.ts';
import { SingleFlight } from '#runtime/async/single-flight.ts';

const key = 'device.installationId';

/** Identifies this installation to the backend. */
export class DeviceIdProvider {
  readonly #storage: SecureStorage;
  readonly #running = new SingleFlight<string>();

  constructor(storage: SecureStorage) {
    this.#storage = storage;
  }

  /** Concurrent callers share one answer, or two ids could be created. */
  getOrCreate() {
    return this.#running.run(() => this.#readOrCreate());
  }

  async #readOrCreate() {
    const stored = await this.#storage.read(key);
    if (stored) return stored;
    const created = crypto.randomUUID();
    await this.#storage.write(key, created);
    return created;
  }
}
