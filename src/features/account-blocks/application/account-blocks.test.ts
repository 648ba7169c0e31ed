import { expect, test } from 'vitest';
import { Container, override } from '#runtime/providers/index.ts';
import { accountBlocksRepositoryProvider } from '../domain/account-blocks-repository.ts';
import {
  accountBlockCommandProvider,
  accountBlockRelationshipProvider,
  blockedAccountsProvider,
  localBlockedAccountIdsProvider,
} from './account-blocks.ts';

test('everybody knows whom the person has blocked once the backend has agreed', async () => {
  const blocked = new Set(['before']);
  let isOffline = false;
  const change = async (apply: () => void) => {
    await null;
    if (isOffline) throw new Error('offline');
    apply();
  };
  const container = new Container([
    override(accountBlocksRepositoryProvider, {
      list: async () => ({ items: [...blocked].map((id) => ({ id })) }),
      block: (id: string) => change(() => blocked.add(id)),
      unblock: (id: string) => change(() => blocked.delete(id)),
      relationship: async (id: string) => ({ blockedByMe: blocked.has(id), blockedMe: false }),
    } as never),
  ]);
  const known = () => [...container.read(localBlockedAccountIdsProvider)];
  const setBlocked = (id: string, isBlocked: boolean) =>
    container.notifier(accountBlockCommandProvider).setBlocked(id, isBlocked);
  container.listen(accountBlockCommandProvider, () => {});
  container.listen(blockedAccountsProvider, () => {});
  await container.outcome(blockedAccountsProvider);
  expect(known()).toEqual(['before']);

  const blocking = setBlocked('a', true);
  expect(await setBlocked('a', true)).toBe(false);
  expect(await blocking).toBe(true);
  expect(known()).toEqual(['before', 'a']);
  expect(await container.outcome(blockedAccountsProvider)).toHaveLength(2);

  isOffline = true;
  await expect(setBlocked('a', false)).rejects.toThrow('offline');
  expect(container.read(accountBlockCommandProvider).size).toBe(0);
  expect(known()).toContain('a');

  blocked.delete('a');
  await container.refresh(accountBlockRelationshipProvider('a'));
  expect(known()).toEqual(['before']);
});
