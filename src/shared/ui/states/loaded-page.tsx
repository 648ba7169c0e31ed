import type { ComponentProps } from 'react';
import { useValue } from '#runtime/providers/index.ts';
import { CorvaneAppBar } from '../bars/corvane-app-bar.tsx';
import { CorvanePage } from '../bars/corvane-page.tsx';
import { Loaded } from './loaded.tsx';

interface LoadedPageProps<T> extends ComponentProps<typeof Loaded<T>> {
  /** Above the page until the value is there. */
  title: string;
}

/** A whole page around one load, for a page whose bars need the value as well. */
export function LoadedPage<T>({ title, ...load }: LoadedPageProps<T>) {
  const isLoaded = useValue(load.from, ({ hasValue }) => hasValue);
  const content = <Loaded {...load} />;
  return isLoaded ? content : <CorvanePage appBar={<CorvaneAppBar title={title} />}>{content}</CorvanePage>;
}
