import { loadOnce } from '../async/load-once.ts';
import { SerialQueue } from '../async/serial-queue.ts';
import { waitAtMost } from '../async/wait-at-most.ts';
import { provider } from './provider.ts';
import type { Ref } from './ref.ts';

/** Keeps one text for the signed-in account, encrypted. */
export interface JournalStore {
  read(): Promise<string | undefined>;
  /** Resolves when the text would survive a power cut; without one, nothing is kept. */
  write(text: string | undefined): Promise<void>;
}

/** Where none is bound, or nobody signed in, what was sent is forgotten with the process. */
export const journalStoreProvider = provider<JournalStore | undefined>('journalStore', () => undefined, {
  keep: 'untilSignOut',
});

/**
 * How long a later start knows of it, too: for a day, or, where it is about money, until the same account learns what
 * became of it, whenever that is. What can't be stored for that isn't sent.
 */
export type Lasting = 'forADay' | 'untilKnown';

/** The backend's clock, in milliseconds, and never ahead of it: as far as this device knows it. */
export const backendClockProvider = provider<() => number>('backendClock', () => Date.now, { keep: true });

/** A request whose outcome isn't known yet, or that counts, so that others about the same thing don't. */
export interface Sent {
  readonly command: string;
  /** The thing that it changes. */
  readonly about: string;
  /** Equal for a retry, and another one for a corrected version. */
  readonly wish: string;
  readonly input: unknown;
  /** The idempotency key. */
  readonly requestId: string;
  /** By the backend's clock: whatever came of it is no older. */
  readonly since: number;
  readonly sentAt: number;
  readonly lasting?: Lasting | undefined;
  /** It has arrived, and the person knows. */
  readonly hasArrived?: boolean;
}

/** The log of what an account has sent; what is `lasting` is persisted until its outcome is known. */
export class Journal {
  /** What the commands of this account work with. It isn't alive any more when the account has gone. */
  readonly ref: Ref;
  readonly #store: JournalStore | undefined;
  readonly #writes = new SerialQueue();
  readonly #open = loadOnce(() => this.#read());
  #entries: readonly Sent[] = [];

  constructor(ref: Ref) {
    this.ref = ref;
    this.#store = ref.read(journalStoreProvider);
  }

  /** Resolves when it knows what an earlier start has left. */
  async open(lasting: Lasting | undefined): Promise<void> {
    if (lasting) await tolerating(lasting, this.#open());
  }

  /** The last sent comes last. */
  of(command: string): readonly Sent[] {
    return this.#entries.filter((sent) => sent.command === command && mayBeRepeated(sent));
  }

  /** Resolves when a later start would know of it. It takes the place of an earlier try. */
  add(sent: Sent): Promise<void> | undefined {
    this.#entries = [...this.#entries.filter((other) => !isRetry(other, sent)), sent];
    return this.#save(sent.lasting);
  }

  remove(...settled: readonly Sent[]) {
    this.#entries = this.#entries.filter((other) => !settled.some((sent) => isRetry(other, sent)));
    // What stays on a full disk is asked for once more.
    this.#save(settled.find(({ lasting }) => lasting)?.lasting)?.catch(console.warn);
  }

  async #read() {
    const left = sentIn(await this.#store?.read()).filter(mayBeRepeated);
    this.#entries = [...left, ...this.#entries];
  }

  #save(lasting: Lasting | undefined): Promise<void> | undefined {
    const store = this.#store;
    if (!lasting || !store) return undefined;
    const write = async () => {
      // Or what an earlier start has left would be lost.
      await this.#open();
      await store.write(textOf(this.#entries.filter((sent) => sent.lasting)));
    };
    const storing = this.#writes.run(write);
    return tolerating(lasting, lasting === 'untilKnown' ? storing : waitAtMost(longestStoringMs, storing));
  }
}

/** What a sign-out does with the journal of its account. */
export async function clearJournal(store: JournalStore): Promise<void> {
  await store.write(textOf(sentIn(await store.read()).filter(({ lasting }) => lasting === 'untilKnown')));
}

const textOf = (entries: readonly Sent[]) => (entries.length > 0 ? JSON.stringify(entries) : undefined);

/** What can't be read was never noted: otherwise nobody could withdraw money again. */
function sentIn(text = '[]'): readonly Sent[] {
  try {
    const entries: readonly (Partial<Sent> | null)[] = JSON.parse(text);
    return entries.filter((entry): entry is Sent => Boolean(entry?.command && entry.wish && entry.requestId));
  } catch (error) {
    console.warn('What was sent before is not known', error);
    return [];
  }
}

/** Whether both ask for the same. */
export const isRetry = (one: Sent, other: Sent) =>
  one.command === other.command && one.about === other.about && one.wish === other.wish;

/** Whoever asks for the same thing a day later means it anew. */
const longestRetryMs = 24 * 60 * 60 * 1000;

const mayBeRepeated = ({ lasting, sentAt }: Sent) =>
  lasting === 'untilKnown' || Date.now() - sentAt < longestRetryMs;

const longestStoringMs = 3_000;

/** A full disk keeps nobody from their work, nor one that doesn't answer, unless that could cost them money. */
async function tolerating(lasting: Lasting, storing: Promise<unknown>) {
  try {
    await storing;
  } catch (error) {
    if (lasting === 'untilKnown') throw error;
    console.warn('What was sent may not be known after a restart', error);
  }
}

export const journalProvider = provider('journal', (ref) => new Journal(ref), { keep: 'untilSignOut' });
