import { loadOnce } from '#runtime/async/load-once.ts';
import { type PlainProvider, provider, type Ref } from '#runtime/providers/index.ts';

/** Who is signed in. A new sign-in of the same person is another object. */
export const signInProvider = provider<{ readonly accountId: string } | undefined>(
  'signIn',
  () => undefined,
  { keep: true },
);

interface Closable {
  /** Called once, when the session is over. What is still under way must write nothing after this has resolved. */
  close?(): unknown;
}

/**
 * What an account has open from its first use after the sign-in until the sign-out: a store, a journal, a queue. There
 * is nothing while nobody is signed in. It is closed before the account's data is removed from the device.
 *
 * ```ts
 * const notes = whileSignedIn('notes', (accountId) => new Notes(database, accountId));
 * ```
 */
export const whileSignedIn = <T extends Closable>(
  name: string,
  open: (accountId: string, ref: Ref) => T,
): PlainProvider<T | undefined> =>
  provider(
    name,
    (ref) => {
      const signIn = ref.watch(signInProvider);
      if (!signIn) return undefined;
      const value = open(signIn.accountId, ref);
      ref.onDispose(ref.read(openForAccountsProvider).add(signIn.accountId, () => value.close?.()));
      return value;
    },
    { keep: 'untilSignOut' },
  );

/** What is open at the moment, so that the clean-up after a session can close it first. */
class OpenForAccounts {
  readonly #open = new Set<{ readonly accountId: string; close(): unknown }>();

  /** Returns how to close it. */
  add(accountId: string, close: () => unknown) {
    const opened = {
      accountId,
      // The end of the session may have begun it. Whoever removes the data still waits for that.
      close: loadOnce(async () => {
        await close();
        this.#open.delete(opened);
      }),
    };
    this.#open.add(opened);
    return opened.close;
  }

  async close(accountId: string): Promise<void> {
    const ending = [...this.#open].filter((opened) => opened.accountId === accountId);
    await Promise.all(ending.map(({ close }) => close()));
  }
}

export const openForAccountsProvider = provider('openForAccounts', () => new OpenForAccounts(), {
  keep: true,
});
