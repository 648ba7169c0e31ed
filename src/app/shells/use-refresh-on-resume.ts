import { useEffect } from 'react';
import { lifecycle } from '#runtime/lifecycle.ts';
import { type Slot, useContainer, useValue } from '#runtime/providers/index.ts';
import type { ShellRefreshes } from '#shared/application/feature-slots.ts';

/** Brings a shell up to date when the person comes back to the app. Its refreshes live for as long as it shows. */
export function useRefreshOnResume<Tab extends string>(refreshesProvider: Slot<ShellRefreshes<Tab>>) {
  const container = useContainer();
  useValue(refreshesProvider);
  useEffect(
    () =>
      lifecycle.listen((state) => {
        if (state !== 'resumed') return;
        for (const { resume } of container.read(refreshesProvider)) resume?.();
      }),
    [container, refreshesProvider],
  );
}
