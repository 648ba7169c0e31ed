import { useEffect } from 'react';
import { lifecycle } from '#runtime/lifecycle.ts';
import { type Provider, useContainer, useValue } from '#runtime/providers/index.ts';

interface Refreshes {
  readonly resume: readonly (() => void)[];
}

/** Brings a shell up to date when the person comes back to the app. Its refreshes live for as long as it shows. */
export function useRefreshOnResume(refreshesProvider: Provider<Refreshes>) {
  const container = useContainer();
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
