import { expect, test } from 'vitest';
import { Container, Notifier, notifier, overrideWith } from '#runtime/providers/index.ts';
import { openForAccountsProvider, signInProvider, whileSignedIn } from './while-signed-in.ts';

test('what an account has open lasts until its data is removed, and is closed once', async () => {
  class SignIn extends Notifier<{ readonly accountId: string } | undefined> {
    build() {
      return undefined as { readonly accountId: string } | undefined;
    }
    become(accountId?: string) {
      this.state = accountId === undefined ? undefined : { accountId };
    }
  }
  const signIn = notifier('who', () => new SignIn(), { keep: true });
  const container = new Container([overrideWith(signInProvider, (ref) => ref.watch(signIn))]);
  const log: string[] = [];
  const store = whileSignedIn('store', (accountId) => {
    log.push(`open ${accountId}`);
    const close = async () => {
      await new Promise((resolve) => setTimeout(resolve));
      log.push(`close ${accountId}`);
    };
    return { accountId, close };
  });
  const reset = () => {
    for (const unkept of container.unkept()) container.reset(unkept);
  };

  expect(container.read(store)).toBeUndefined();
  container.notifier(signIn).become('a');
  const opened = container.read(store);
  container.flush();
  expect(container.read(store)).toBe(opened);

  await container.read(openForAccountsProvider).close('somebody else');
  await container.read(openForAccountsProvider).close('a');
  container.notifier(signIn).become();
  reset();
  // The same person again: what was closed is of no use any more.
  container.notifier(signIn).become('a');
  expect(container.read(store)).not.toBe(opened);
  container.notifier(signIn).become('b');
  expect(container.read(store)?.accountId).toBe('b');
  container.notifier(signIn).become();
  reset();
  await container.read(openForAccountsProvider).close('b');
  expect(log).toEqual(['open a', 'close a', 'open a', 'open b', 'close a', 'close b']);
});
