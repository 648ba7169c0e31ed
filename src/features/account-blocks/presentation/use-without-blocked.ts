import { useCallback } from 'react';
import { useValue } from '#runtime/providers/index.ts';
import { localBlockedAccountIdsProvider } from '../application/account-blocks.ts';

/**
 * Leaves out of a list what comes from people whom the signed-in person has just blocked: the backend does so only when it
 * is loaded again. Takes the same function on every render.
 */
export function useWithoutBlocked<T>(accountIdOf: (item: T) => string | undefined) {
  const blockedIds = useValue(localBlockedAccountIdsProvider);
  return useCallback(
    (items: readonly T[]) => items.filter((item) => !blockedIds.has(accountIdOf(item) ?? '')),
    [blockedIds, accountIdOf],
  );
}
