import { type JsonReader, list, parseJson, record, timestamp } from '#api/json/index.ts';
import { textDigest } from '#core/text-digest.ts';
import type { Files } from '#platform/files/index.ts';
import { SerialQueue } from '#runtime/async/serial-queue.ts';

const version = 1;
const maxAgeMs = 24 * 3_600_000;

interface Saved<Item> {
  readonly savedAt: Date;
  readonly items: readonly Item[];
}

interface PublicListCacheParts<Item> {
  readonly files: Files;
  /** Keeps the lists of different backends apart. */
  readonly apiBaseUrl: string;
  readonly key: string;
  /** Reads an item from the backend's answer, and likewise from what `JSON.stringify` makes of the item. */
  readonly item: JsonReader<Item, unknown>;
}

/** Remembers a list that is the same for everybody for a day, so that the next start can show it at once. */
export class PublicListCache<Item> {
  readonly #parts: PublicListCacheParts<Item>;
  readonly #writes = new SerialQueue();
  #saved?: Saved<Item>;

  constructor(parts: PublicListCacheParts<Item>) {
    this.#parts = parts;
  }

  /** Nothing unless the list was saved in the last 24 hours. */
  get value(): readonly Item[] | undefined {
    if (!this.#saved) return undefined;
    const ageMs = Date.now() - this.#saved.savedAt.getTime();
    return ageMs >= 0 && ageMs <= maxAgeMs ? this.#saved.items : undefined;
  }

  /** Fetches what an earlier start has saved. Never fails. */
  async load(): Promise<void> {
    const before = this.#saved;
    try {
      const stored = await this.#read();
      // A list that was saved meanwhile is newer.
      if (stored && this.#saved === before) this.#saved = stored;
    } catch (error) {
      report('read', error);
    }
  }

  /** Counts at once and ends when it is on the disk. Never fails. */
  async save(items: readonly Item[]): Promise<void> {
    const saved = { savedAt: new Date(), items: [...items] };
    this.#saved = saved;
    try {
      await this.#writes.run(async () =>
        this.#parts.files.write(await this.#path(), JSON.stringify({ version, ...saved })),
      );
    } catch (error) {
      report('write', error);
    }
  }

  async #read(): Promise<Saved<Item> | undefined> {
    const file = await this.#parts.files.read(await this.#path());
    if (!file) return undefined;
    const json = parseJson(await file.text()) as { readonly version?: unknown };
    if (json.version !== version) return undefined;
    return record({ savedAt: timestamp, items: list(this.#parts.item) }).fromJson(json);
  }

  async #path() {
    const name = await textDigest(`${this.#parts.apiBaseUrl}/${this.#parts.key}`);
    return `public-home/${name}.json`;
  }
}

const report = (step: string, error: unknown) =>
  console.info(`PublicListCache ${step} failed:`, error instanceof Error ? error.name : typeof error);
