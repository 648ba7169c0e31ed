import { useMemo } from 'react';
import { type NotifierProvider, useProviders, useValue } from '#runtime/providers/index.ts';
import { hasMore } from '#shared/application/paginated-list.ts';
import type { PaginatedListNotifier } from '#shared/application/paginated-list-notifier.ts';
import { CorvaneFetchErrorState } from '../states/corvane-fetch-error-state.tsx';

/**
 * What `LoadedList` shows of a provider, for lists that scroll with something else. `failure` is the title when it can't
 * be loaded.
 *
 * ```tsx
 * <CorvaneListContent {...useProviderList(ticketsProvider, '反馈加载失败')} itemBuilder={ticketRow} … />
 * ```
 */
export function useProviderList<T>(list: NotifierProvider<PaginatedListNotifier<T>>, failure: string) {
  const providers = useProviders();
  const { value, error, hasError, loading } = useValue(list);
  const itemKey = useMemo(() => providers.notifier(list).itemKey, [providers, list]);
  const isMoreToCome = value !== undefined && hasMore(value);
  return {
    items: value?.items,
    itemKey,
    // The list goes on trying behind it.
    placeholder: hasError && (
      <CorvaneFetchErrorState error={error} title={failure} onRetry={() => providers.reset(list)} />
    ),
    hasMore: isMoreToCome,
    // The next page waits until the list has been loaded again. Without the progress it would seem to end there.
    isLoadingMore: value?.isLoadingMore || (loading && isMoreToCome),
    loadMoreError: value?.loadMoreError,
    onLoadMore: () => void providers.notifier(list).loadMore(),
  };
}
