export interface ListPage<T> {
  readonly items: readonly T[];
  /** How many items the whole list has on the server. */
  readonly total: number;
}

/** The pages of a list that were loaded so far. */
export interface PaginatedList<T> extends ListPage<T> {
  /** The last page that `items` has. */
  readonly page: number;
  readonly isLoadingMore?: boolean;
  /** Why the next page could not be added. */
  readonly loadMoreError?: unknown;
}

/** Whether the server has more than is shown. */
export const hasMore = ({ items, total }: ListPage<unknown>) => items.length < total;

/** A server may count items that it doesn't hand out: an empty page is the end of the list. */
export const firstPage = <T>({ items, total }: ListPage<T>) => ({
  items,
  page: 1,
  total: items.length === 0 ? 0 : total,
});

/** Adds what is new on the next page: items move on to it when others come in above them. */
export function withNextPage<T>(
  { items: known, page }: PaginatedList<T>,
  next: ListPage<T>,
  itemKey: (item: T) => string,
) {
  const keys = new Set(known.map(itemKey));
  const newItems = next.items.filter((item) => !keys.has(itemKey(item)) && keys.add(itemKey(item)));
  const items = [...known, ...newItems];
  return { items, page: page + 1, total: next.items.length === 0 ? items.length : next.total };
}
