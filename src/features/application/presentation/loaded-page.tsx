import type { ReactNode } from 'react';
import { type AsyncValue, type Provider, useValue } from '#runtime/providers/index.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { Loaded } from '#shared/ui/states/loaded.tsx';

interface LoadedPageProps<T> {
  title: string;
  from: Provider<AsyncValue<T>>;
  /** The title of its failure. */
  failure: string;
  /** Draws the whole page with what was loaded. */
  children: (value: T) => ReactNode;
}

/** A page with bars of its own around one load. Until that is there, it has its title and the way back. */
export function LoadedPage<T>({ title, from, failure, children }: LoadedPageProps<T>) {
  const { hasValue, value } = useValue(from);
  if (hasValue) return children(value as T);
  return (
    <CorvanePage appBar={<CorvaneAppBar title={title} />}>
      <Loaded from={from} failure={failure}>
        {() => null}
      </Loaded>
    </CorvanePage>
  );
}
