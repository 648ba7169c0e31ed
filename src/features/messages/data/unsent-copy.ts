import type { SecureStorage } from '#platform/secure-storage/index.ts';
import { CoalescedRuns } from '#runtime/async/coalesced-runs.ts';
import type { OutboxStore, OutgoingMessage } from './outbox-store.ts';

/**
 * What waits to be sent exists nowhere else, so it is kept a second time, outside of the database. That one doesn't wait
 * for the disk, so it may forget its last moments when the phone dies; and a file that is damaged, or has lost its key, is
 * given up with everything that it holds.
 */
export class UnsentCopy {
  readonly #storage: SecureStorage;
  readonly #key: string;
  readonly #jobs: OutboxStore;
  readonly #runs = new CoalescedRuns();
  #saved = '';
  #restoring?: Promise<void>;
  #isClosed = false;

  constructor(storage: SecureStorage, accountId: string, jobs: OutboxStore) {
    this.#storage = storage;
    this.#key = unsentKeyOf(accountId);
    this.#jobs = jobs;
  }

  /** To be called when something has been added, sent or removed. Nobody waits for it. */
  readonly renew = (): void => void this.#runs.run(() => this.#save());

  /** Resolves when nothing is written any more. */
  async close(): Promise<void> {
    this.#isClosed = true;
    await this.#runs.run(async () => {});
  }

  async #save() {
    try {
      const removed = await this.#jobs.removed();
      const unsent = JSON.stringify(await this.#jobs.all());
      // What it alone still has would be lost, and what was just removed would come back from it.
      await this.#restoring?.catch(() => {});
      if (this.#isClosed) return;
      if (unsent !== this.#saved) await this.#storage.write(this.#key, unsent);
      this.#saved = unsent;
      if (removed.length > 0) await this.#jobs.forgetRemoved(removed);
    } catch (error) {
      console.warn('Unsent messages have no second copy', error);
    }
  }

  /** Stores again what the database has lost. The copy stays as it is until then. */
  restore(): Promise<void> {
    this.#restoring = this.#restore();
    return this.#restoring;
  }

  async #restore() {
    const unsent: readonly OutgoingMessage[] = JSON.parse((await this.#storage.read(this.#key)) ?? '[]');
    for (const message of unsent) {
      if (await this.#jobs.isKnown(message)) continue;
      await this.#jobs.add(message);
      this.renew();
    }
  }
}

export const unsentKeyOf = (accountId: string) => `chat.unsent.${accountId}`;
