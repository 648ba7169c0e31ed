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
 * Whether a later start must know of it, too: for a day or until the sign-out, or, where it is about money, until the
 * same account learns what became of it, whenever that is. What can't be stored for that isn't sent.
 */
export type Lasting = boolean | 'untilKnown';

/** The backend's clock, in milliseconds, and never ahead of it: as far as this device knows it. */
export const backendClockProvider = provider<() => number>('backendClock', () => Date.now, { keep: true });

/** What somebody fills in and sends. */
export interface Form {
  readonly id: string;
  /** The same whenever it says the same. An earlier build counted the changes. */
  readonly version: string | number;
}

/** Called with a form from which something has arrived that was sent without an answer. */
export const foundFormListenerProvider = provider<(form: Form) => unknown>(
  'foundFormListener',
  () => () => {},
  {
    keep: true,
  },
);

/** A request whose outcome the person hasn't been told yet. */
export interface Sent {
  readonly command: string;
  /** The thing that it changes. */
  readonly about: string;
  /** Equal for a retry, and another one for a corrected version. */
  readonly wish: string;
  readonly input: unknown;
  /** Where it was written. */
  readonly form?: Form | undefined;
  /** The idempotency key. */
  readonly requestId: string;
  /** By the backend's clock: whatever came of it is no older. */
  readonly since: number;
  readonly sentAt: number;
  readonly lasting: Lasting;
  /** It is there. The person may not know, and send it once more, or a correction. */
  readonly hasArrived?: boolean;
}

/** The log of an account's requests whose outcome isn't known yet; what is `lasting` is persisted. */
export class Journal {
  /** What the commands of this account work with. It isn't alive any more when the account has gone. */
  readonly ref: Ref;
  readonly #store: JournalStore | undefined;
  readonly #writes = new SerialQueue();
  readonly #open = loadOnce(() => this.#read());
  #entries: readonly Sent[] = [];
  /** What an earlier start has left and no command has read yet. */
  readonly #left = new Set<Sent>();

  constructor(ref: Ref) {
    this.ref = ref;
    this.#store = ref.read(journalStoreProvider);
  }

  /** Resolves when it knows what an earlier start has left. */
  open(lasting: Lasting): Promise<void> {
    return tolerating(lasting, this.#open());
  }

  /** Reads the inputs of a command that an earlier start has left. What can't be read was never sent. */
  recognize(command: string, read: (input: unknown) => Pick<Sent, 'about' | 'wish'>) {
    this.#entries = this.#entries.flatMap((sent) => {
      if (sent.command !== command || !this.#left.delete(sent)) return [sent];
      try {
        return [{ ...sent, ...read(sent.input) }];
      } catch (error) {
        console.warn(`${command}: what was sent before can’t be read`, error);
        return [];
      }
    });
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
    void this.#save(settled.some(({ lasting }) => lasting));
  }

  async #read() {
    const left = sentIn(await this.#store?.read()).filter(mayBeRepeated);
    for (const sent of left) this.#left.add(sent);
    this.#entries = [...left, ...this.#entries];
  }

  #save(lasting: Lasting): Promise<void> | undefined {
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

/** An input as a later start will find it: JSON, and never a password. */
export const asStored = (input: unknown): unknown =>
  input === undefined
    ? undefined
    : JSON.parse(JSON.stringify(input, (key, value) => (/password/i.test(key) ? undefined : value)));

const textOf = (entries: readonly Sent[]) => (entries.length > 0 ? JSON.stringify(entries) : undefined);

/** What can't be read was never noted: otherwise nobody could withdraw money again. */
function sentIn(text = '[]'): readonly Sent[] {
  try {
    const entries: readonly (Partial<Sent> | null)[] = JSON.parse(text);
    return (
      entries
        .filter((entry): entry is Sent => Boolean(entry?.command && entry.wish && entry.requestId))
        // The first release noted only when it was sent last.
        .map((sent) => ({ ...sent, since: sent.since ?? earliestTryOf(sent) }))
    );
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

const earliestTryOf = ({ lasting, sentAt }: Sent) => (lasting === 'untilKnown' ? 0 : sentAt - longestRetryMs);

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
