import { type ReactNode, type Ref, useEffect, useImperativeHandle, useLayoutEffect, useRef } from 'react';
import { useStateOf } from '#runtime/state-holder.ts';
import { useOwn } from '#runtime/use-own.ts';
import {
  hasMore,
  type ListPage,
  PaginatedListController,
} from '../../application/paginated-list-controller.ts';
import { CorvaneErrorState } from '../states/corvane-error-state.tsx';
import {
  CorvaneListView,
  type CorvaneListViewHandle,
  type CorvaneListViewProps,
} from './corvane-list-view.tsx';

/** What a screen can ask of its list, by `ref`. */
export interface CorvanePaginatedListHandle extends CorvaneListViewHandle {
  /** Loads from the first page on, after something was added or another filter was chosen. */
  reload: (options?: { showLoading?: boolean }) => Promise<void>;
}

type Look = 'itemKey' | 'itemBuilder' | 'separator' | 'empty' | 'header' | 'topInset' | 'padding';

interface CorvanePaginatedListProps<T> extends Pick<CorvaneListViewProps<T>, Look> {
  /** Pages are counted from 1. */
  fetchPage: (page: number, pageSize: number) => Promise<ListPage<T>>;
  /** Shown during the first load: a skeleton. */
  loading?: ReactNode;
  /** A first page that is at hand already. */
  initialPage?: ListPage<T> | undefined;
  pageSize?: number;
  /** "动态加载失败" */
  errorTitle: string;
  errorMessage?: (error: unknown) => string | undefined;
  /** The person pulled the list down. */
  onManualRefresh?: () => void;
  ref?: Ref<CorvanePaginatedListHandle>;
}

/** A list that fetches its pages itself, for whatever nobody else needs to know. */
export function CorvanePaginatedList<T>(props: CorvanePaginatedListProps<T>) {
  const {
    fetchPage,
    loading,
    initialPage,
    pageSize,
    errorTitle,
    errorMessage,
    onManualRefresh,
    ref,
    ...look
  } = props;
  const latest = useRef(props);
  useLayoutEffect(() => {
    latest.current = props;
  });
  const pages = useOwn(
    () =>
      new PaginatedListController<T>({
        fetchPage: (page) => latest.current.fetchPage(page, latest.current.pageSize ?? 20),
        itemKey: (item) => latest.current.itemKey(item),
        initialPage,
      }),
  );
  const state = useStateOf(pages);
  const reload = () => void pages.reload({ showLoading: true });
  useEffect(() => {
    if (!pages.state.items && !pages.state.isRefreshing) void pages.reload({ showLoading: true });
  }, [pages]);

  const view = useRef<CorvaneListViewHandle>(null);
  useImperativeHandle(ref, () => ({
    reload: (options) => pages.reload(options),
    scrollToTop: async () => view.current?.scrollToTop(),
    isNearTop: () => view.current?.isNearTop() ?? true,
  }));

  return (
    <CorvaneListView
      {...look}
      ref={view}
      items={state.items}
      placeholder={
        state.isLoading ? (
          loading
        ) : (
          <CorvaneErrorState
            title={errorTitle}
            message={errorMessage?.(state.error) ?? '请检查网络后重试'}
            actionLabel="重新加载"
            onAction={reload}
          />
        )
      }
      onRefresh={() => {
        onManualRefresh?.();
        return pages.reload();
      }}
      hasMore={hasMore(state)}
      isLoadingMore={state.isLoadingMore}
      loadMoreError={state.loadMoreError}
      onLoadMore={() => void pages.loadMore()}
    />
  );
}
