/*
 * Runs the block command and its providers in a real container over a fake repository, whose
 * `blocked` set plays the backend. The test blocks an account, fails to unblock it while offline,
 * and then lets the backend change by itself, comparing the locally known ids after each step.
 */
import { expect, test } from 'vitest';
import { accountBlocksRepositoryProvider } from '#api/endpoints.ts';
import { Container, override } from '#runtime/providers/index.ts';
import {
  accountBlockRelationshipProvider,
  blockedAccountsProvider,
  localBlockedAccountIdsProvider,
  setAccountBlocked,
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
  container.listen(blockedAccountsProvider, () => {});
  await container.outcome(blockedAccountsProvider);
  expect(known()).toEqual(['before']);

  await setAccountBlocked(container, { accountId: 'a', isBlocked: true });
  expect(known()).toEqual(['before', 'a']);
  expect(container.read(blockedAccountsProvider).value).toHaveLength(2);

  isOffline = true;
  await expect(setAccountBlocked(container, { accountId: 'a', isBlocked: false })).rejects.toThrow('offline');
  // A failed change isn't marked, and the fake backend still holds `a`, so reloading can't remove
  // it either.
  expect(known()).toContain('a');

  // Changes the backend without the command; loading the relationship alone must then correct the
  // local set.
  blocked.delete('a');
  await container.refresh(accountBlockRelationshipProvider('a'));
  expect(known()).toEqual(['before']);
});
