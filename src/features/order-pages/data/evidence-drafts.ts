import type { PickedMedia } from '#core/media/album.ts';
import type { Files } from '#platform/files/index.ts';
import { SerialQueue } from '#runtime/async/serial-queue.ts';

/** What a technician has written and photographed for the platform, and not sent yet. */
export interface EvidenceDraft {
  readonly description: string;
  readonly photos: readonly PickedMedia[];
}

interface StoredDraft {
  readonly description: string;
  readonly photos: readonly Pick<PickedMedia, 'path' | 'origin'>[];
}

export const evidenceFolder = (accountId: string) => `evidence/${encodeURIComponent(accountId)}`;

/** Keeps evidence on the device until it has arrived: whoever phones the customer leaves the form, or the app. */
export class EvidenceDrafts {
  readonly #files: Files;
  readonly #folder: string;
  readonly #operations = new SerialQueue();
  /** Of changes in a burst only the last one is written. */
  readonly #latest = new Map<string, EvidenceDraft | undefined>();

  constructor(files: Files, accountId: string) {
    this.#files = files;
    this.#folder = evidenceFolder(accountId);
  }

  read(incidentId: string): Promise<EvidenceDraft | undefined> {
    return this.#operations.run(async () => {
      const stored = await this.#stored(incidentId);
      if (!stored) return undefined;
      const photos: PickedMedia[] = [];
      for (const photo of stored.photos) {
        const file = await this.#files.read(photo.path);
        if (file) photos.push({ ...photo, file });
      }
      return { description: stored.description, photos };
    });
  }

  /** Returns at once. */
  keep(incidentId: string, draft: EvidenceDraft) {
    this.#change(incidentId, draft, async () => {
      const folder = this.#folderOf(incidentId);
      const known = new Set((await this.#stored(incidentId))?.photos.map(({ path }) => path));
      const photos: StoredDraft['photos'][number][] = [];
      for (const { path, file, origin } of draft.photos) {
        const kept = path.startsWith(folder) ? path : `${folder}/${path.split('/').pop()}`;
        // Copied: the form goes on with the picture that it has.
        if (!known.has(kept)) await this.#files.write(kept, file);
        photos.push({ path: kept, ...(origin && { origin }) });
      }
      const stored: StoredDraft = { description: draft.description, photos };
      await this.#files.write(`${folder}/draft.json`, JSON.stringify(stored));
      for (const path of known) {
        if (!photos.some((photo) => photo.path === path)) await this.#files.remove(path);
      }
    });
  }

  /** It was sent, or isn't needed any more. */
  remove(incidentId: string) {
    this.#change(incidentId, undefined, () => this.#files.remove(this.#folderOf(incidentId)));
  }

  /** Waits for what is under way: after that the folder may go. */
  close(): Promise<void> {
    return this.#operations.run(() => undefined);
  }

  #folderOf(incidentId: string) {
    return `${this.#folder}/${encodeURIComponent(incidentId)}`;
  }

  async #stored(incidentId: string): Promise<StoredDraft | undefined> {
    const text = await (await this.#files.read(`${this.#folderOf(incidentId)}/draft.json`))?.text();
    return text === undefined ? undefined : JSON.parse(text);
  }

  #change(incidentId: string, draft: EvidenceDraft | undefined, write: () => Promise<void>) {
    this.#latest.set(incidentId, draft);
    this.#operations
      .run(async () => {
        if (this.#latest.get(incidentId) === draft) await write();
      })
      .catch((error) => console.warn('Evidence lasts only as long as the app', error));
  }
}
