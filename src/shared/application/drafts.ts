import {
  fromStored,
  integer,
  jsonObject,
  listOfFitting,
  type ModelOf,
  optional,
  record,
  text,
  trueOnlyWhenTrue,
  withDefault,
} from '#api/json/index.ts';
import { errorText } from '#core/errors/error-text.ts';
import type { PickedMedia } from '#core/media/album.ts';
import { whileSignedIn } from '#core/session/while-signed-in.ts';
import { type Files, files } from '#platform/files/index.ts';
import { isDiskFull } from '#platform/full-disk.ts';
import { type SecureStorage, secureStorage } from '#platform/secure-storage/index.ts';
import { CoalescedRuns } from '#runtime/async/coalesced-runs.ts';
import { loadOnce } from '#runtime/async/load-once.ts';
import { SerialQueue } from '#runtime/async/serial-queue.ts';
import { Broadcast } from '#runtime/broadcast.ts';
import { type AsyncProvider, asyncProvider, type Form, family } from '#runtime/providers/index.ts';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { clearFormerDrafts, formerDrafts } from './former-drafts.ts';

/** The forms that people fill in. */
export type DraftKind =
  | 'arrival'
  | 'basicInfo'
  | 'chat'
  | 'dispute'
  | 'evidence'
  | 'feedback'
  | 'post'
  | 'publicProfile'
  | 'receiving'
  | 'refund'
  | 'refusal'
  | 'report'
  | 'review'
  | 'start';

interface Thing {
  readonly kind: DraftKind;
  /** What it is about, such as an order's id; empty where there is only one. */
  readonly about: string;
}

/** What somebody fills in. It lives until they know what became of it, past its page, the app and a restart. */
export interface Draft<Content extends object = object> extends Thing, Form {
  /** Its `photos`, if there are any, lie in files of their own. */
  readonly content: Content;
}

/** What many forms hold: a text, and photos that show what it says. */
export interface TextWithPhotos {
  readonly text: string;
  readonly photos: readonly PickedMedia[];
}
export const nothingWritten: TextWithPhotos = { text: '', photos: [] };

const StoredDraft = record({
  id: text,
  version: integer,
  kind: text,
  about: text,
  content: jsonObject,
  changedAt: integer,
  /** An earlier version has arrived, and somebody has gone on since. */
  isFound: trueOnlyWhenTrue,
});
const StoredDrafts = record({ drafts: listOfFitting(StoredDraft) });
/** The same with its photos still in memory. */
export type KeptDraft = Omit<ModelOf<typeof StoredDraft>, 'content'> & { readonly content: object };

const WithPhotos = record({
  photos: withDefault(listOfFitting(record({ path: text, origin: optional(text) })), []),
});
const photosIn = ({ content }: KeptDraft) => WithPhotos.fromJson(content).photos;

/** A visit may go on without the form that was begun for it. */
const keptForMs = 30 * 24 * 60 * 60 * 1000;

const keyOf = (accountId: string) => `drafts.${accountId}`;
const folderOf = (accountId: string) => `drafts/${encodeURIComponent(accountId)}`;

/**
 * What the signed-in person has begun to fill in: one draft for each thing. Encrypted but for the photos, since numbers of
 * bank accounts and identity cards are among it.
 */
export class Drafts {
  readonly #accountId: string;
  readonly #storage: SecureStorage;
  readonly #files: Files;
  readonly #writes = new CoalescedRuns();
  readonly #copies = new SerialQueue();
  readonly #arrivals = new Broadcast<string>();
  readonly #read = loadOnce(() => this.#readAll());
  #drafts: readonly KeptDraft[] = [];
  /** The paths of all photos that the drafts had when they were written last. */
  #photos: readonly string[] = [];
  /** The ids of those that were given up. */
  readonly #unwanted = new Set<string>();
  #isClosed = false;
  /** Whoever writes has been told that the phone has no room for it. */
  #isFullTold = false;

  /** Tells the id of each draft that has arrived: its form may be open. */
  readonly listenToArrivals = this.#arrivals.listen;

  constructor(accountId: string, storage = secureStorage, itsFiles = files) {
    this.#accountId = accountId;
    this.#storage = storage;
    this.#files = itsFiles;
  }

  /** What was begun about the same thing, or a blank one. */
  async open<Content extends object>(
    thing: Thing,
    blank: Content,
    formerAbout?: string,
  ): Promise<Draft<Content>> {
    this.#isFullTold = false;
    const isFormer = formerAbout !== undefined && !(await this.find(thing));
    const begun = await this.find(isFormer ? { ...thing, about: formerAbout } : thing);
    if (!begun) return newDraft(thing, blank);
    // Whoever opens the form anew knows what became of the version that has arrived.
    const draft = begun.isFound ? { ...begun, id: crypto.randomUUID(), isFound: false } : begun;
    if (draft !== begun) void this.#put(draft);
    const { id, version, content } = draft;
    const photos = 'photos' in blank && { photos: await this.#photosOf(draft) };
    return { ...thing, id, version, content: fitting({ ...content, ...photos }, blank) };
  }

  async find({ kind, about }: Thing): Promise<KeptDraft | undefined> {
    // Without what was begun earlier, people can still write.
    await this.#read().catch((error) => console.warn('What was begun earlier can’t be read', error));
    return this.#drafts.find((draft) => draft.kind === kind && draft.about === about);
  }

  /** Of which kinds there is anything that somebody could miss. */
  async begun(): Promise<readonly DraftKind[]> {
    await this.#read();
    const hasContent = ({ content }: KeptDraft) =>
      Object.values(content).some((value) => String(value ?? '') !== '');
    return this.#drafts.filter(hasContent).map(({ kind }) => kind as DraftKind);
  }

  /** Resolves when it would survive the death of the app, if it can; of changes in a burst the last one counts. */
  async keep({ id, version, kind, about, content }: Draft): Promise<void> {
    if (this.#unwanted.has(id)) return;
    const isFound = this.#drafts.some((draft) => draft.id === id && draft.isFound);
    await this.#put({ id, version, kind, about, content, changedAt: Date.now(), isFound });
  }

  /** Gives a photo the place that it has until its draft ends. */
  async adopt(photo: PickedMedia): Promise<PickedMedia> {
    try {
      await this.#read();
      const adopted = await this.#copied(photo);
      await this.#files.remove(photo.path);
      return adopted;
    } catch (error) {
      console.warn('A photo lasts only as long as the app', error);
      this.#tellFull(error);
      return photo;
    }
  }

  /** Nothing of it is left to keep. Its form may be written in again. */
  end(id: string) {
    void this.#change(this.#drafts.filter((draft) => draft.id !== id));
  }

  /** Nobody wants it any more, nor what is still being added to it: photos take seconds. */
  giveUp(id: string) {
    this.#unwanted.add(id);
    this.end(id);
  }

  /** It has arrived: its form closes, wherever that is open. */
  arrive(id: string) {
    this.end(id);
    this.#arrivals.emit(id);
  }

  /** This version was sent without an answer, and has arrived. What was changed since is still to be sent. */
  async found({ id, version }: Form) {
    await this.#read();
    const draft = this.#drafts.find((other) => other.id === id);
    if (draft && draft.version > version) await this.#put({ ...draft, isFound: true });
    else if (draft) this.arrive(id);
  }

  async close() {
    this.#isClosed = true;
    await Promise.all([this.#writes.run(async () => {}), this.#copies.close()]);
  }

  #put(draft: KeptDraft): Promise<void> {
    const others = this.#drafts.filter((other) => other.id !== draft.id && !isSameThing(other, draft));
    return this.#change([...others, draft], (error) => this.#tellFull(error));
  }

  #change(drafts: readonly KeptDraft[], tell?: (error: unknown) => void): Promise<void> {
    this.#drafts = drafts;
    return this.#writes.run(async () => {
      try {
        // Or what an earlier start has left would be lost.
        await this.#read();
        await this.#store();
        this.#isFullTold = false;
      } catch (error) {
        console.warn('What is being written lasts only as long as the app', error);
        tell?.(error);
      }
    });
  }

  /** Once, and not with every letter. */
  #tellFull(error: unknown) {
    if (this.#isFullTold || !isDiskFull(error)) return;
    this.#isFullTold = true;
    CorvaneToast.info(errorText(error));
  }

  async #store() {
    if (this.#isClosed) return;
    const drafts = this.#drafts;
    const key = keyOf(this.#accountId);
    if (drafts.length === 0) await this.#storage.delete(key);
    else await this.#storage.write(key, JSON.stringify({ drafts }, withoutFiles));
    const photos = drafts.flatMap(photosIn).map(({ path }) => path);
    const unused = this.#photos.filter((path) => !photos.includes(path));
    this.#photos = photos;
    for (const path of unused) await this.#files.remove(path);
  }

  async #readAll() {
    const stored = fromStored(StoredDrafts, await this.#storage.read(keyOf(this.#accountId)))?.drafts ?? [];
    const photos = await this.#files.list(folderOf(this.#accountId));
    const former = await this.#takeOver();
    // Something may have been written meanwhile, and that is newer.
    const all: readonly KeptDraft[] = [...former, ...stored, ...this.#drafts];
    this.#drafts = all.filter(
      (draft, place) =>
        draft.changedAt > Date.now() - keptForMs &&
        !all.slice(place + 1).some((other) => isSameThing(other, draft)),
    );
    this.#photos = photos.map(({ path }) => path);
    if (former.length === 0) return;
    await this.#store();
    if (!this.#isClosed) await clearFormerDrafts(this.#accountId, this.#storage, this.#files);
  }

  async #takeOver(): Promise<readonly KeptDraft[]> {
    try {
      const former = await formerDrafts(this.#accountId, this.#storage, this.#files);
      const takenOver: KeptDraft[] = [];
      for (const draft of former) {
        const photos = await Promise.all((await this.#photosOf(draft)).map((photo) => this.#copied(photo)));
        takenOver.push({ ...draft, content: { ...draft.content, ...(photos.length > 0 && { photos }) } });
      }
      return takenOver;
    } catch (error) {
      console.warn('What was begun in an earlier version of the app waits for the next start', error);
      return [];
    }
  }

  #copied(photo: PickedMedia): Promise<PickedMedia> {
    return this.#copies.run(async () => {
      const extension = /\.\w+$/.exec(photo.path)?.[0] ?? '';
      const path = `${folderOf(this.#accountId)}/${crypto.randomUUID()}${extension}`;
      await this.#files.write(path, photo.file);
      const file = await this.#files.read(path);
      if (!file) throw new Error('A photo has no content');
      return { ...photo, path, file };
    });
  }

  async #photosOf(draft: KeptDraft): Promise<readonly PickedMedia[]> {
    const photos = await Promise.all(
      photosIn(draft).map(async (photo) => ({ ...photo, file: await this.#files.read(photo.path) })),
    );
    return photos.flatMap(({ file, ...photo }) => (file ? [{ ...photo, file }] : []));
  }
}

const isSameThing = (one: KeptDraft, other: KeptDraft) =>
  one.kind === other.kind && one.about === other.about;

const withoutFiles = (_: string, value: unknown) => (value instanceof Blob ? undefined : value);

const newDraft = <Content extends object>(thing: Thing, blank: Content): Draft<Content> => ({
  ...thing,
  id: crypto.randomUUID(),
  version: 0,
  content: blank,
});

/** Another version of the app may have typed a text where this one has a list. */
function fitting<Content extends object>(content: object, blank: Content): Content {
  const fields = Object.entries(content).filter(([name, value]) => {
    const known = blank[name as keyof Content];
    return known === undefined || kindOf(known) === kindOf(value);
  });
  return { ...blank, ...(Object.fromEntries(fields) as Partial<Content>) };
}

const kindOf = (value: unknown) => (Array.isArray(value) ? 'list' : typeof value);

export const draftsProvider = whileSignedIn('drafts', (accountId) => new Drafts(accountId));

/** After a sign-out. */
export async function clearDrafts(accountId: string) {
  await secureStorage.delete(keyOf(accountId));
  await files.remove(folderOf(accountId));
  await clearFormerDrafts(accountId, secureStorage, files);
}

interface Opening extends Thing {
  readonly blank: object;
  readonly formerAbout: string | undefined;
}

const openedDraftProvider = family(({ blank, formerAbout, ...thing }: Opening) =>
  asyncProvider(
    'draft',
    (ref) => ref.read(draftsProvider)?.open(thing, blank, formerAbout) ?? newDraft(thing, blank),
  ),
);

/**
 * What a form begins with: what was begun about the same thing, or `blank`. That is the same for as long as the form is
 * open, or it would begin anew. It lies on the device, and takes no time that anybody sees. `formerAbout` is what an
 * earlier version of the app knew the thing by.
 *
 * ```tsx
 * const { value: draft } = useValue(draftProvider('refund', order.id, { description: '' }));
 * return draft ? <RefundForm draft={draft} /> : null;
 * ```
 */
export const draftProvider = <Content extends object>(
  kind: DraftKind,
  about: string,
  blank: Content,
  formerAbout?: string,
) => openedDraftProvider({ kind, about, blank, formerAbout }) as AsyncProvider<Draft<Content>>;
