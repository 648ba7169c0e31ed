import { act, type ReactNode } from 'react';
import { createRoot } from 'react-dom/client';
import { vi } from 'vitest';
import { NavigationView } from '#runtime/navigation/index.ts';
import { type Container, ProviderScope } from '#runtime/providers/index.ts';

/** Draws the container's pages in a test, with `first` beneath them. Whoever calls it unmounts what it returns. */
export async function showPages(container: Container, first: ReactNode = null) {
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true);
  const root = createRoot(document.body.appendChild(document.createElement('div')));
  await act(async () =>
    root.render(
      <ProviderScope container={container}>
        <NavigationView root={first} />
      </ProviderScope>,
    ),
  );
  return root;
}

export const buttonOf = (label: string) =>
  [...document.querySelectorAll('button')].find(({ textContent }) => textContent === label);

export const press = (label: string) => act(async () => buttonOf(label)?.click());
