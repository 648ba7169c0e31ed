/*
 * Keeps one text for each account in secure storage, as the journal that the provider runtime
 * reads and writes, and clears it when the account is cleared. The store belongs to the signed-in
 * account; the backend's clock is bound beside it.
 */
import { ServerClock } from '#api/client/server-clock.ts';
import { signOutStepsProvider } from '#core/session/sign-out.ts';
import { whileSignedIn } from '#core/session/while-signed-in.ts';
import { secureStorage } from '#platform/secure-storage/index.ts';
import {
  type Binding,
  backendClockProvider,
  clearJournal,
  fill,
  type JournalStore,
  journalStoreProvider,
  override,
  overrideWith,
} from '#runtime/providers/index.ts';

class SecureJournalStore implements JournalStore {
  readonly #key: string;
  #writing: Promise<void> = Promise.resolve();
  #isClosed = false;

  constructor(accountId: string) {
    this.#key = `journal.${accountId}`;
  }

  read() {
    return secureStorage.read(this.#key);
  }

  async write(text: string | undefined) {
    if (this.#isClosed) return;
    this.#writing =
      text === undefined ? secureStorage.delete(this.#key) : secureStorage.write(this.#key, text);
    await this.#writing;
  }

  async close() {
    // Closed first, so that no new write starts while the last one is awaited. Its failure is
    // swallowed here because write has already passed it to its own caller.
    this.#isClosed = true;
    await this.#writing.catch(() => undefined);
  }
}

const accountJournal = whileSignedIn('accountJournal', (accountId) => new SecureJournalStore(accountId));

/** What an account has sent, until it is known what became of it. */
export const journalBindings: readonly Binding[] = [
  overrideWith(journalStoreProvider, (ref) => ref.watch(accountJournal)),
  override(backendClockProvider, () => ServerClock.instance.earliest().getTime()),
  fill(signOutStepsProvider, {
    // A closed store ignores writes, deletions included, so clearing goes through a new one with
    // the same key.
    clearAccount: (accountId) => clearJournal(new SecureJournalStore(accountId)),
  }),
];
