import { useEffect } from 'react';
import { lifecycle } from '#runtime/lifecycle.ts';
import { type Provider, useContainer, useValue } from '#runtime/providers/index.ts';
import { accountNoticesProvider } from './account-notices.ts';

interface Refreshes {
  readonly resume: readonly (() => void)[];
}

/** Keeps alive what runs only while a shell shows, and refreshes it when the person comes back to the app. */
export function useShellUpkeep(refreshesProvider: Provider<Refreshes>) {
  const container = useContainer();
  useValue(accountNoticesProvider);
  useValue(refreshesProvider);
  useEffect(
    () =>
      lifecycle.listen((state) => {
        if (state !== 'resumed') return;
        for (const refresh of container.read(refreshesProvider).resume) refresh();
      }),
    [container, refreshesProvider],
  );
}
