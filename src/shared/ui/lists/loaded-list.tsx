import { type ReactNode, useMemo } from 'react';
import { type NotifierProvider, useProviders } from '#runtime/providers/index.ts';
import { type PaginatedListNotifier, reloadFromTop } from '../../application/paginated-list-notifier.ts';
import { CorvaneListView, type CorvaneListViewProps } from './corvane-list-view.tsx';
import { useProviderList } from './use-provider-list.tsx';

/** What the list itself knows. */
type Loading = keyof ReturnType<typeof useProviderList> | 'onRefresh';

interface LoadedListProps<T, Row extends T> extends Omit<CorvaneListViewProps<Row>, Loading> {
  from: NotifierProvider<PaginatedListNotifier<T>>;
  /** The title when it couldn't be loaded: "订单加载失败". */
  failure: string;
  /** What is shown of the items, if not all as they are. Where it makes new rows: the same function on every render. */
  rowsOf?: (items: readonly T[]) => readonly Row[];
  /** During the first load: a skeleton. */
  loading?: ReactNode;
  /** The person pulled the list down. It is loaded again unless given. */
  onRefresh?: () => Promise<unknown>;
}

/**
 * A provider's list, loaded page by page, with all that belongs to it: progress, failures, pulling, the next page.
 *
 * ```tsx
 * <LoadedList
 *   from={couponsProvider}
 *   failure="优惠券加载失败"
 *   itemBuilder={couponRow}
 *   empty={<CorvaneEmpty title="暂无优惠券" />}
 * />
 * ```
 */
export function LoadedList<T, Row extends T = T>({
  from,
  failure,
  rowsOf,
  loading,
  onRefresh,
  ...look
}: LoadedListProps<T, Row>) {
  const providers = useProviders();
  const { items, placeholder, ...list } = useProviderList(from, failure);
  const rows = useMemo(() => items && (rowsOf?.(items) ?? (items as readonly Row[])), [items, rowsOf]);
  return (
    <CorvaneListView
      {...look}
      {...list}
      items={rows}
      placeholder={placeholder || loading}
      onRefresh={onRefresh ?? (() => reloadFromTop(providers, from))}
    />
  );
}
