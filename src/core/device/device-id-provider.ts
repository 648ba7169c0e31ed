import type { SecureStorage } from '#platform/secure-storage/index.ts';

const key = 'device.installationId';

/** Names this installation to the backend. */
export class DeviceIdProvider {
  private readonly storage: SecureStorage;
  private running?: Promise<string>;

  constructor(storage: SecureStorage) {
    this.storage = storage;
  }

  /** Callers at the same time share one answer, or two ids could come into being. */
  getOrCreate() {
    this.running ??= this.readOrCreate().finally(() => {
      this.running = undefined;
    });
    return this.running;
  }

  private async readOrCreate() {
    const stored = await this.storage.read(key);
    if (stored) return stored;
    const created = crypto.randomUUID();
    await this.storage.write(key, created);
    return created;
  }
}
