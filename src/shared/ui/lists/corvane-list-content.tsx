import { type CSSProperties, type ReactNode, useEffect, useEffectEvent, useRef } from 'react';
import { CorvaneCircularProgress } from '../states/corvane-circular-progress.tsx';
import styles from './corvane-list-content.module.css';
import { CorvaneListLoadMoreFooter } from './corvane-list-load-more-footer.tsx';
import type { ListPlace } from './keep-place.ts';
import { type RowLook, VirtualRows } from './virtual-rows.tsx';

export interface CorvaneListContentProps<T> extends RowLook<T> {
  /** Undefined until the first load has succeeded. */
  items: readonly T[] | undefined;
  /** In place of missing `items`: a skeleton, or why they couldn't be loaded. A spinner by default. */
  placeholder?: ReactNode;
  /** How far rows are apart, in pixels, where nothing is drawn between them. */
  gap?: number;
  /** In place of the rows when the list has none. */
  empty: ReactNode;
  /** Below the rows, in place of the usual spinner or retry button. */
  footer?: ReactNode;
  /** Whether there is another page to load. */
  hasMore?: boolean;
  isLoadingMore?: boolean;
  /** Why the next page could not be added. Only the person tries again. */
  loadMoreError?: unknown;
  /** Called when the end of the list comes near, and by the retry button. */
  onLoadMore?: () => void;
  /** Around the rows. */
  padding?: CSSProperties['padding'];
  /** For a list that is taken up again: it begins where it was, and notes down where it is. */
  place?: ListPlace | undefined;
  /** Rows or the view have another size. */
  onResize?: () => void;
}

/** The rows of a list, or what is shown in place of them. It lies in something that scrolls. */
export function CorvaneListContent<T>({
  items,
  placeholder,
  empty,
  footer,
  hasMore = false,
  isLoadingMore = false,
  loadMoreError,
  onLoadMore = () => {},
  padding,
  place,
  onResize,
  gap,
  separator = gap ? <div style={{ height: gap }} /> : undefined,
  ...look
}: CorvaneListContentProps<T>) {
  const end = useRef<HTMLDivElement>(null);
  const loadMore = useEffectEvent(onLoadMore);
  // After every render: the page that was added may not fill the screen.
  useEffect(() => {
    if (!end.current || !hasMore || isLoadingMore || loadMoreError !== undefined) return;
    const nearEnd = new IntersectionObserver((sights) => {
      if (sights.at(-1)?.isIntersecting) loadMore();
    });
    nearEnd.observe(end.current);
    return () => nearEnd.disconnect();
  });

  if (!items) {
    return (
      <div className={styles.whole}>
        {placeholder || <CorvaneCircularProgress className={styles.spinner} />}
      </div>
    );
  }
  const hasFooter = isLoadingMore || loadMoreError !== undefined;
  // A list whose first pages were all filtered out isn't empty yet.
  if (items.length === 0 && !hasMore && !hasFooter) return <div className={styles.whole}>{empty}</div>;
  return (
    <div className={styles.rows} style={{ padding }}>
      <VirtualRows {...look} separator={separator} items={items} place={place} onResize={onResize} />
      {items.length > 0 && hasFooter && separator}
      {footer ?? (
        <CorvaneListLoadMoreFooter isLoading={isLoadingMore} error={loadMoreError} onRetry={onLoadMore} />
      )}
      <div ref={end} className={styles.end} />
    </div>
  );
}
