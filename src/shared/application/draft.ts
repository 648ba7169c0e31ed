import {
  anyValue,
  integer,
  jsonObject,
  type ModelOf,
  mapped,
  record,
  text,
  trueOnlyWhenTrue,
} from '#api/json/index.ts';
import type { PickedMedia } from '#core/media/album.ts';
import { Broadcast } from '#runtime/broadcast.ts';
import { type Form, valueKey } from '#runtime/providers/index.ts';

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

export interface Thing {
  readonly kind: DraftKind;
  /** What it is about, such as an order's id; empty where there is only one. */
  readonly about: string;
}

/** What many forms hold: a text, and photos that show what it says. */
export interface TextWithPhotos {
  readonly text: string;
  readonly photos: readonly PickedMedia[];
}
export const nothingWritten: TextWithPhotos = { text: '', photos: [] };

export const StoredDraft = record({
  id: text,
  kind: text,
  about: text,
  content: jsonObject,
  /** Of the content as it was written: photos may have been lost since. An earlier build counted the changes. */
  version: mapped(anyValue, (version) => version as Form['version'] | undefined),
  changedAt: integer,
  /** It was sent as its form began. */
  isBlank: trueOnlyWhenTrue,
  /** An earlier version has arrived, and somebody has gone on since. */
  isFound: trueOnlyWhenTrue,
});
/** The same with its photos still in memory. */
export type KeptDraft = Omit<ModelOf<typeof StoredDraft>, 'content'> & { readonly content: object };

/** These go by an incident and by an after-sale, of which nobody here knows when it is over. After a day it may well be. */
const mayBeOver = (kind: DraftKind, changedAt: number) =>
  ['evidence', 'refusal'].includes(kind) && Date.now() - changedAt > 24 * 60 * 60 * 1000;

/** Without `changedAt` there is nothing that a later start must know. */
type Written<Content> = Pick<KeptDraft, 'id' | 'isBlank' | 'isFound'> &
  Partial<Pick<KeptDraft, 'changedAt' | 'version'>> & { readonly content: Content };

const unwritten = <Content>(content: Content): Written<Content> => ({
  id: crypto.randomUUID(),
  content,
  isBlank: true,
  isFound: false,
});

/**
 * What somebody fills in. There is one for each thing, for as long as they are signed in: every page shows and changes the
 * same. It lives until they know what became of it, past its page, the app and a restart.
 */
export class Draft<Content extends object = object> implements Thing, Form {
  readonly kind: DraftKind;
  about: string;
  readonly #save: () => Promise<void>;
  readonly #changes = new Broadcast();
  readonly #arrivals = new Broadcast();
  /** What its form begins with. Nobody knows that before one has opened. */
  #blank?: Content;
  #written: Written<Content> = unwritten({} as Content);

  /** Tells of changes, and not of the end: a page that closes goes on showing what it said. */
  readonly listen = this.#changes.listen;
  /** Tells that it has arrived. */
  readonly listenToArrivals = this.#arrivals.listen;

  /** `save` resolves when what is `kept` would survive the death of the app, if it can. */
  constructor({ kind, about }: Thing, save = async () => {}) {
    this.kind = kind;
    this.about = about;
    this.#save = save;
  }

  /** Another one once it has ended: what still comes for the last one is too late. */
  get id(): string {
    return this.#written.id;
  }

  /** Its `photos`, if there are any, lie in files of their own. */
  get content(): Content {
    return this.#written.content;
  }

  /** The same whenever it says the same, also after a restart. */
  get version(): Form['version'] {
    return this.#written.version ?? valueKey(JSON.parse(asStored(this.content)));
  }

  /** Whether a page is open for it. */
  get isShown(): boolean {
    return this.#changes.hasListeners;
  }

  /** Whether there is anything that somebody could miss. */
  get isBegun(): boolean {
    const { changedAt, isBlank } = this.#written;
    return changedAt !== undefined && !isBlank && !mayBeOver(this.kind, changedAt);
  }

  get kept(): KeptDraft | undefined {
    const { kind, about, version } = this;
    const { changedAt } = this.#written;
    return changedAt === undefined ? undefined : { ...this.#written, kind, about, version, changedAt };
  }

  change(part: Partial<Content> | ((content: Content) => Partial<Content>)) {
    const { id, content, isFound } = this.#written;
    const changed = { ...content, ...(typeof part === 'function' ? part(content) : part) };
    if (asStored(changed) === asStored(content)) return;
    const isBlank = this.#isBlank(changed);
    this.#written = { id, content: changed, isBlank, isFound, ...(!isBlank && { changedAt: Date.now() }) };
    this.#changes.emit();
    void this.#save();
  }

  /** For what is about to be sent, even if it says only what the form began with. */
  store(): Promise<void> {
    this.#written = { ...this.#written, changedAt: Date.now() };
    return this.#save();
  }

  /** Nothing of it is left to keep. Its form may be written in again. */
  end() {
    const { changedAt, content } = this.#written;
    this.#written = unwritten(this.#blank ?? content);
    if (changedAt !== undefined) void this.#save();
  }

  /** It has arrived: its form closes, wherever that is open. */
  arrive() {
    this.end();
    this.#arrivals.emit();
  }

  /** This version was sent without an answer, and has arrived. What was changed since is still to be sent. */
  found(version: Form['version']) {
    if (version === this.version) return this.arrive();
    this.#written = { ...this.#written, isFound: true };
    void this.#save();
  }

  /** A form opens, which begins with `blank` if nothing is written. */
  open(blank: Content): this {
    const { changedAt, isFound } = this.#written;
    const content = changedAt === undefined ? blank : fitting(this.content, blank);
    this.#blank = blank;
    this.#written = { ...this.#written, content, isBlank: this.#isBlank(content) };
    // Whoever opens the form anew knows what became of the version that has arrived.
    if (isFound && !this.isShown) {
      this.#written = { ...this.#written, id: crypto.randomUUID(), isFound: false };
      void this.#save();
    }
    return this;
  }

  /** What an earlier start has left, unless somebody has written meanwhile. */
  restore({ kind, about, content, ...written }: KeptDraft) {
    if (this.#written.changedAt !== undefined) return;
    // An earlier build also kept forms that were emptied again.
    const isEmptied =
      typeof written.version === 'number' && Object.values(content).every((value) => !String(value ?? ''));
    this.#written = { ...written, content: content as Content, isBlank: written.isBlank || isEmptied };
    if (this.#blank) this.open(this.#blank);
    this.#changes.emit();
  }

  #isBlank(content: Content) {
    return this.#blank !== undefined && asStored(content) === asStored(this.#blank);
  }
}

/** As JSON. The photos' files lie elsewhere. */
export const asStored = (value: object) =>
  JSON.stringify(value, (_, part) => (part instanceof Blob ? undefined : part));

/** Another version of the app may have typed a text where this one has a list. */
function fitting<Content extends object>(content: object, blank: Content): Content {
  const fields = Object.entries(content).filter(([name, value]) => {
    const known = blank[name as keyof Content];
    return known === undefined || kindOf(known) === kindOf(value);
  });
  return { ...blank, ...(Object.fromEntries(fields) as Partial<Content>) };
}

const kindOf = (value: unknown) => (Array.isArray(value) ? 'list' : typeof value);
