import { fromStored, list, type ModelOf, optional, record, text, withDefault } from '#api/json/index.ts';
import type { PickedMedia } from '#core/media/album.ts';
import { whileSignedIn } from '#core/session/while-signed-in.ts';
import { type Files, files } from '#platform/files/index.ts';
import { SerialQueue } from '#runtime/async/serial-queue.ts';
import { Broadcast } from '#runtime/broadcast.ts';
import { asyncProvider, family } from '#runtime/providers/index.ts';

/** What somebody has written and photographed, and not sent yet. */
export interface PhotoDraft {
  readonly text: string;
  readonly photos: readonly PickedMedia[];
}

const StoredDraft = record({
  description: withDefault(text, ''),
  photos: withDefault(list(record({ path: text, origin: optional(text) })), []),
});
type StoredDraft = ModelOf<typeof StoredDraft>;

/** A visit may go on without the form that was begun for it. */
const keptForMs = 30 * 24 * 60 * 60 * 1000;

const folderOf = (accountId: string) => `evidence/${encodeURIComponent(accountId)}`;

/**
 * What tells a photo from all others, before it is kept and afterwards. A picked one is just a number in the folder of
 * that start of the app.
 */
export const photoName = (path: string) => path.replace(/\/(?=\d+\.\w+$)/, '-').replace(/.*\//, '');

/**
 * Keeps the words and photos of forms on the device until they have arrived: whoever phones the customer meanwhile
 * leaves the form, or the app. Each has a key, such as what it is about.
 */
export class PhotoDrafts {
  readonly #files: Files;
  readonly #folder: string;
  readonly #operations = new SerialQueue();
  /** Of changes in a burst only the last one is written. */
  readonly #latest = new Map<string, PhotoDraft | undefined>();
  readonly #found = new Broadcast<string>();
  /** Tells the key of what an earlier start of the app turns out to have sent: its form may be open again. */
  readonly listenToFound = this.#found.listen;

  constructor(files: Files, accountId: string) {
    this.#files = files;
    this.#folder = folderOf(accountId);
    this.#operations.run(() => this.#removeOld()).catch(console.warn);
  }

  /** A damaged one is none. */
  read(key: string): Promise<PhotoDraft | undefined> {
    return this.#operations
      .run(async () => {
        const stored = await this.#stored(key);
        if (!stored) return undefined;
        const photos: PickedMedia[] = [];
        for (const photo of stored.photos) {
          const file = await this.#files.read(photo.path);
          if (file) photos.push({ ...photo, file });
        }
        return { text: stored.description, photos };
      })
      .catch(() => undefined);
  }

  /** Returns at once. */
  keep(key: string, draft: PhotoDraft) {
    if (!draft.text && draft.photos.length === 0) return this.remove(key);
    this.#change(key, draft, async () => {
      const folder = this.#folderOf(key);
      const known = new Set((await this.#stored(key))?.photos.map(({ path }) => path));
      const photos: StoredDraft['photos'][number][] = [];
      for (const { path, file, origin } of draft.photos) {
        const kept = path.startsWith(folder) ? path : `${folder}/${photoName(path)}`;
        // Copied: the form goes on with the picture that it has.
        if (!known.has(kept)) await this.#files.write(kept, file);
        photos.push({ path: kept, ...(origin && { origin }) });
      }
      const stored: StoredDraft = { description: draft.text, photos };
      await this.#files.write(`${folder}/draft.json`, JSON.stringify(stored));
      for (const path of known) {
        if (!photos.some((photo) => photo.path === path)) await this.#files.remove(path);
      }
    });
  }

  /** It had arrived before the app was killed. */
  foundSent(key: string) {
    this.remove(key);
    this.#found.emit(key);
  }

  /** It was sent, or isn't needed any more. */
  remove(key: string) {
    this.#change(key, undefined, () => this.#files.remove(this.#folderOf(key)));
  }

  /** After that the folder may go. */
  close(): Promise<void> {
    return this.#operations.close();
  }

  async #removeOld() {
    for (const { path } of await this.#files.list(this.#folder)) {
      const times = (await this.#files.list(path)).map((entry) =>
        entry.kind === 'file' ? entry.lastModified : 0,
      );
      if (Math.max(...times) < Date.now() - keptForMs) await this.#files.remove(path);
    }
  }

  #folderOf(key: string) {
    return `${this.#folder}/${encodeURIComponent(key)}`;
  }

  async #stored(key: string): Promise<StoredDraft | undefined> {
    const file = await this.#files.read(`${this.#folderOf(key)}/draft.json`);
    return fromStored(StoredDraft, await file?.text());
  }

  #change(key: string, draft: PhotoDraft | undefined, write: () => Promise<void>) {
    this.#latest.set(key, draft);
    this.#operations
      .run(async () => {
        if (this.#latest.get(key) === draft) await write();
      })
      .catch((error) => console.warn('What was written lasts only as long as the app', error));
  }
}

export const photoDraftsProvider = whileSignedIn(
  'photoDrafts',
  (accountId) => new PhotoDrafts(files, accountId),
);

/** After a sign-out. */
export const clearPhotoDrafts = (accountId: string) => files.remove(folderOf(accountId));

/** What a form begins with. */
export const photoDraftProvider = family((key: string) =>
  asyncProvider('photoDraft', (ref) => ref.read(photoDraftsProvider)?.read(key)),
);
