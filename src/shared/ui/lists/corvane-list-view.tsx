import {
  type CSSProperties,
  Fragment,
  memo,
  type ReactNode,
  type Ref,
  useEffect,
  useImperativeHandle,
  useRef,
} from 'react';
import { putKeyboardAway } from '#runtime/put-keyboard-away.ts';
import { CorvaneCircularProgress } from '../states/corvane-circular-progress.tsx';
import { CorvaneListLoadMoreFooter } from './corvane-list-load-more-footer.tsx';
import styles from './corvane-list-view.module.css';
import { CorvaneRefresh } from './corvane-refresh.tsx';
import { scrollToTop } from './scroll-to-top.ts';

/** How rows are drawn. The same functions on every render keep rows from being drawn again. */
export interface RowLook<T> {
  /** What makes an item the same one in another list. */
  itemKey: (item: T) => string;
  itemBuilder: (item: T) => ReactNode;
  /** Between two rows. */
  separator?: ReactNode;
}

/** What a screen can ask of its list, by `ref`. */
export interface CorvaneListViewHandle {
  scrollToTop: () => Promise<void>;
  isNearTop: () => boolean;
}

export interface CorvaneListViewProps<T> extends RowLook<T> {
  /** Undefined until the first load has succeeded. */
  items: readonly T[] | undefined;
  /** In place of missing `items`: a skeleton, or why they couldn't be loaded. A spinner by default. */
  placeholder?: ReactNode;
  /** In place of the rows when the list has none. */
  empty: ReactNode;
  /** Scrolls above the rows. */
  header?: ReactNode;
  /** Below the rows, in place of the usual spinner or retry button. */
  footer?: ReactNode;
  /** The person pulled the list down. The animation stays until it is done. */
  onRefresh: () => Promise<unknown>;
  /** Whether there is another page to load. */
  hasMore?: boolean;
  isLoadingMore?: boolean;
  /** Why the next page could not be added. Only the person tries again. */
  loadMoreError?: unknown;
  /** Called near the end of the list, again and again: while a page loads it should do nothing. */
  onLoadMore?: () => void;
  /** Kept free under a translucent bar. */
  topInset?: number;
  padding?: CSSProperties['padding'];
  ref?: Ref<CorvaneListViewHandle>;
}

const loadAheadPx = 360;

/**
 * A list that grows page by page while it is scrolled. Its state belongs to a controller.
 *
 * ```tsx
 * <CorvaneListView
 *   items={coupons.items}
 *   itemKey={couponId}
 *   itemBuilder={couponRow}
 *   empty={<CorvaneEmpty title="暂无优惠券" />}
 *   hasMore={hasMore(coupons)}
 *   isLoadingMore={coupons.isLoadingMore}
 *   loadMoreError={coupons.loadMoreError}
 *   onLoadMore={() => void controller.loadMore()}
 *   onRefresh={() => controller.reload()}
 * />
 * ```
 */
export function CorvaneListView<T>({
  items,
  placeholder,
  empty,
  header,
  footer,
  onRefresh,
  hasMore = false,
  isLoadingMore = false,
  loadMoreError,
  onLoadMore = () => {},
  topInset = 0,
  padding,
  ref,
  ...look
}: CorvaneListViewProps<T>) {
  const scroller = useRef<HTMLDivElement>(null);
  useImperativeHandle(ref, () => ({
    scrollToTop: () => scrollToTop(scroller.current),
    isNearTop: () => (scroller.current?.scrollTop ?? 0) <= 24,
  }));

  const loadAhead = () => {
    const view = scroller.current;
    if (!view || !items || !hasMore || isLoadingMore || loadMoreError !== undefined) return;
    const remaining = view.scrollHeight - view.clientHeight - view.scrollTop;
    if (remaining <= loadAheadPx) onLoadMore();
  };
  // Not only when it is scrolled: the first page may not fill the screen.
  useEffect(loadAhead);

  const instead = !items && (
    <div className={styles.whole}>
      {placeholder ?? <CorvaneCircularProgress className={styles.spinner} />}
    </div>
  );
  if (instead && !header) {
    return (
      <div className={styles.scroller}>
        <div className={styles.content} style={{ paddingTop: topInset }}>
          {instead}
        </div>
      </div>
    );
  }

  const hasFooter = isLoadingMore || loadMoreError !== undefined;
  const hasRows = items && items.length > 0;
  // A list whose first pages were all filtered out isn't empty yet.
  const rows = (hasRows || hasMore || hasFooter) && (
    <div style={{ padding }}>
      {items && <Rows {...look} items={items} />}
      {hasRows && hasFooter && look.separator}
      {footer ?? (
        <CorvaneListLoadMoreFooter isLoading={isLoadingMore} error={loadMoreError} onRetry={onLoadMore} />
      )}
    </div>
  );
  return (
    <CorvaneRefresh onRefresh={onRefresh} topInset={topInset} scrollRef={scroller} onScroll={loadAhead}>
      <div className={styles.content} style={{ paddingTop: topInset }} onTouchMove={putKeyboardAway}>
        {header}
        {instead || rows || <div className={styles.whole}>{empty}</div>}
      </div>
    </CorvaneRefresh>
  );
}

const blockSize = 20;

/** Rows in blocks: the browser skips the blocks that are far away, and React those that stayed the same. */
function Rows<T>({ items, ...look }: RowLook<T> & { items: readonly T[] }) {
  const blocks = [];
  for (let start = 0; start < items.length; start += blockSize) {
    const rows = items.slice(start, start + blockSize);
    blocks.push(<Block key={start} {...look} isFirst={start === 0} rows={rows} />);
  }
  return blocks;
}

interface BlockProps<T> extends RowLook<T> {
  rows: readonly T[];
  isFirst: boolean;
}

const Block = memo(
  function Block<T>({ rows, isFirst, itemKey, itemBuilder, separator }: BlockProps<T>) {
    return (
      <div className={styles.block}>
        {rows.map((item, index) => (
          <Fragment key={itemKey(item)}>
            {!(isFirst && index === 0) && separator}
            <Row item={item} itemBuilder={itemBuilder} />
          </Fragment>
        ))}
      </div>
    );
  },
  (before, after) =>
    before.itemBuilder === after.itemBuilder &&
    before.rows.length === after.rows.length &&
    before.rows.every((item, index) => item === after.rows[index]),
) as <T>(props: BlockProps<T>) => ReactNode;

const Row = memo(function Row<T>({ item, itemBuilder }: { item: T; itemBuilder: (item: T) => ReactNode }) {
  return itemBuilder(item);
}) as <T>(props: { item: T; itemBuilder: (item: T) => ReactNode }) => ReactNode;
