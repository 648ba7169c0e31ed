import { type Ref, useImperativeHandle, useLayoutEffect, useRef, useState } from 'react';
import { notifier, useProviders } from '#runtime/providers/index.ts';
import { firstPage, type ListPage } from '../../application/paginated-list.ts';
import { PaginatedListNotifier, reloadFromTop } from '../../application/paginated-list-notifier.ts';
import type { CorvaneListViewHandle } from './corvane-list-view.tsx';
import { LoadedList, type LoadedListProps } from './loaded-list.tsx';

/** What a screen can ask of its list, by `ref`. */
export interface CorvanePaginatedListHandle extends CorvaneListViewHandle {
  /** After something was added or another filter was chosen. What is shown stays until then, and after a failure. */
  reload: () => Promise<void>;
}

interface CorvanePaginatedListProps<T>
  extends PageSource<T>,
    Omit<LoadedListProps<T>, 'from' | 'failure' | 'rowsOf' | 'onRefresh' | 'ref'> {
  /** "动态加载失败" */
  errorTitle: string;
  /** The person pulled the list down. */
  onManualRefresh?: () => void;
  ref?: Ref<CorvanePaginatedListHandle>;
}

interface PageSource<T> {
  /** Pages are counted from 1. */
  fetchPage: (page: number, pageSize: number) => Promise<ListPage<T>>;
  itemKey: (item: T) => string;
  /** A first page that is at hand already. */
  initialPage?: ListPage<T> | undefined;
  pageSize?: number;
}

/** A list that fetches its pages itself, for whatever nobody else needs to know. Others are a `LoadedList`. */
export function CorvanePaginatedList<T>({
  fetchPage,
  initialPage,
  pageSize,
  errorTitle,
  onManualRefresh,
  ref,
  ...list
}: CorvanePaginatedListProps<T>) {
  const providers = useProviders();
  const source = useRef<PageSource<T>>({ fetchPage, itemKey: list.itemKey, initialPage, pageSize });
  useLayoutEffect(() => {
    source.current = { fetchPage, itemKey: list.itemKey, initialPage, pageSize };
  });
  const [pages] = useState(() => notifier('pages', () => new OwnPages(source)));
  const reload = async () => void (await providers.refresh(pages).catch(() => {}));

  const view = useRef<CorvaneListViewHandle>(null);
  useImperativeHandle(ref, () => ({
    reload,
    scrollToTop: async () => view.current?.scrollToTop(),
    isNearTop: () => view.current?.isNearTop() ?? true,
  }));
  return (
    <LoadedList
      {...list}
      ref={view}
      from={pages}
      failure={errorTitle}
      onRefresh={() => {
        onManualRefresh?.();
        return reloadFromTop(providers, pages);
      }}
    />
  );
}

class OwnPages<T> extends PaginatedListNotifier<T> {
  readonly #source: { readonly current: PageSource<T> };
  #hasBegun = false;

  constructor(source: { readonly current: PageSource<T> }) {
    super();
    this.#source = source;
  }

  override async build() {
    const { initialPage } = this.#source.current;
    if (!initialPage || this.#hasBegun) return this.loadPages();
    this.#hasBegun = true;
    this.pageSize = Math.max(1, initialPage.items.length);
    return firstPage(initialPage);
  }

  protected override fetchPage(page: number) {
    const { fetchPage, pageSize = 20 } = this.#source.current;
    return fetchPage(page, pageSize);
  }

  protected override itemKey(item: T) {
    return this.#source.current.itemKey(item);
  }
}
