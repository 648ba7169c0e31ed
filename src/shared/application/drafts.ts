import { fromStored, listOfFitting, optional, record, text, withDefault } from '#api/json/index.ts';
import { errorText } from '#core/errors/error-text.ts';
import type { PickedMedia } from '#core/media/album.ts';
import { whileSignedIn } from '#core/session/while-signed-in.ts';
import { type Files, files } from '#platform/files/index.ts';
import { isDiskFull } from '#platform/full-disk.ts';
import { type SecureStorage, secureStorage } from '#platform/secure-storage/index.ts';
import { CoalescedRuns } from '#runtime/async/coalesced-runs.ts';
import { loadOnce } from '#runtime/async/load-once.ts';
import { SerialQueue } from '#runtime/async/serial-queue.ts';
import { type AsyncProvider, asyncProvider, type Form, family } from '#runtime/providers/index.ts';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { asStored, Draft, type DraftKind, type KeptDraft, StoredDraft, type Thing } from './draft.ts';
import { clearFormerDrafts, formerDrafts } from './former-drafts.ts';

export { type Draft, type DraftKind, nothingWritten, type TextWithPhotos } from './draft.ts';

const StoredDrafts = record({ drafts: listOfFitting(StoredDraft) });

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
  readonly #read = loadOnce(() => this.#readAll());
  #drafts: readonly Draft[] = [];
  /** The paths of all photos that the drafts had when they were written last. */
  #photos: readonly string[] = [];
  #keptOf = (draft: Draft) => draft.kept;
  #isClosed = false;
  /** Whoever writes has been told that the phone has no room for it. */
  #isFullTold = false;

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
    await this.#readIfPossible();
    const isFormer = formerAbout !== undefined && !this.#find(thing);
    const draft = this.#draftOf(isFormer ? { ...thing, about: formerAbout } : thing);
    draft.about = thing.about;
    return draft.open(blank) as Draft<Content>;
  }

  /** Of which kinds there is anything that somebody could miss. */
  async begun(): Promise<readonly DraftKind[]> {
    await this.#readIfPossible();
    return this.#drafts.filter(({ isBegun }) => isBegun).map(({ kind }) => kind);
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

  /** These forms about something can’t be opened any more. What a page still shows stays, and its photos with it. */
  async endAbout(about: string, kinds: readonly DraftKind[]) {
    await this.#readIfPossible();
    for (const draft of this.#drafts) {
      if (draft.about === about && kinds.includes(draft.kind) && !draft.isShown) draft.end();
    }
  }

  /** This was sent without an answer, and has arrived. */
  async found({ id, version }: Form) {
    await this.#read();
    this.#drafts.find((draft) => draft.id === id)?.found(version);
  }

  /** What was written until now is still stored. Pages that close with the session may end their drafts after that. */
  async close() {
    const written = new Map(this.#drafts.map((draft) => [draft, draft.kept]));
    this.#keptOf = (draft) => written.get(draft) ?? draft.kept;
    await this.#copies.close();
    await this.#writes.idle;
    this.#isClosed = true;
  }

  #find({ kind, about }: Thing) {
    return this.#drafts.find((draft) => draft.kind === kind && draft.about === about);
  }

  #draftOf(thing: Thing): Draft {
    const known = this.#find(thing);
    if (known) return known;
    const draft = new Draft(thing, () => this.#writes.run(() => this.#write()));
    this.#drafts = [...this.#drafts, draft];
    return draft;
  }

  /** Without what was begun earlier, people can still write. */
  #readIfPossible() {
    return this.#read().catch((error) => console.warn('What was begun earlier can’t be read', error));
  }

  async #write() {
    try {
      // Or what an earlier start has left would be lost.
      await this.#read();
      await this.#store();
      this.#isFullTold = false;
    } catch (error) {
      console.warn('What is being written lasts only as long as the app', error);
      this.#tellFull(error);
    }
  }

  /** Once, and not with every letter. */
  #tellFull(error: unknown) {
    if (this.#isFullTold || !isDiskFull(error)) return;
    this.#isFullTold = true;
    CorvaneToast.info(errorText(error));
  }

  async #store() {
    if (this.#isClosed) return;
    const drafts = this.#drafts.flatMap((draft) => this.#keptOf(draft) ?? []);
    const key = keyOf(this.#accountId);
    if (drafts.length === 0) await this.#storage.delete(key);
    else await this.#storage.write(key, asStored({ drafts }));
    const photos = drafts.flatMap(photosIn).map(({ path }) => path);
    const unused = this.#photos.filter((path) => !photos.includes(path));
    this.#photos = photos;
    for (const path of unused) await this.#files.remove(path);
  }

  async #readAll() {
    const stored = fromStored(StoredDrafts, await this.#storage.read(keyOf(this.#accountId)))?.drafts ?? [];
    const photos = await this.#files.list(folderOf(this.#accountId));
    const former = await this.#takeOver();
    const left = [...stored, ...former].filter(({ changedAt }) => changedAt > Date.now() - keptForMs);
    const whole = await Promise.all(left.map((draft) => this.#withPhotos(draft)));
    for (const draft of whole) this.#draftOf(draft as Thing).restore(draft);
    this.#photos = photos.map(({ path }) => path);
    if (former.length === 0) return;
    await this.#store();
    if (!this.#isClosed) await clearFormerDrafts(this.#accountId, this.#storage, this.#files);
  }

  async #takeOver(): Promise<readonly KeptDraft[]> {
    try {
      const former = await formerDrafts(this.#accountId, this.#storage, this.#files);
      return await Promise.all(
        former.map((draft) => this.#withPhotos(draft, (photo) => this.#copied(photo))),
      );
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

  /** Those whose file is gone are left out. */
  async #withPhotos(
    draft: KeptDraft,
    take = async (photo: PickedMedia): Promise<PickedMedia> => photo,
  ): Promise<KeptDraft> {
    if (!('photos' in draft.content)) return draft;
    const photos = await Promise.all(
      photosIn(draft).map(async (photo) => {
        const file = await this.#files.read(photo.path);
        return file ? [await take({ ...photo, file })] : [];
      }),
    );
    return { ...draft, content: { ...draft.content, photos: photos.flat() } };
  }
}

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
    (ref) => ref.read(draftsProvider)?.open(thing, blank, formerAbout) ?? new Draft(thing).open(blank),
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
