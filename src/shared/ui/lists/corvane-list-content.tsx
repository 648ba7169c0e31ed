import { type CSSProperties, Fragment, memo, type ReactNode, useEffect, useEffectEvent, useRef } from 'react';
import { CorvaneCircularProgress } from '../states/corvane-circular-progress.tsx';
import styles from './corvane-list-content.module.css';
import { CorvaneListLoadMoreFooter } from './corvane-list-load-more-footer.tsx';

interface RowLook<T> {
  /** What makes an item the same one in another list. */
  itemKey: (item: T) => string;
  /** Draws a row. The same function on every render keeps rows from being drawn again. */
  itemBuilder: (item: T) => ReactNode;
  /** Between two rows. */
  separator?: ReactNode;
}

export interface CorvaneListContentProps<T> extends RowLook<T> {
  /** Undefined until the first load has succeeded. */
  items: readonly T[] | undefined;
  /** In place of missing `items`: a skeleton, or why they couldn't be loaded. A spinner by default. */
  placeholder?: ReactNode;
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
      <Rows {...look} items={items} />
      {items.length > 0 && hasFooter && look.separator}
      {footer ?? (
        <CorvaneListLoadMoreFooter isLoading={isLoadingMore} error={loadMoreError} onRetry={onLoadMore} />
      )}
      <div ref={end} className={styles.end} />
    </div>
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
  // A separator is the same in every render, though it is another object.
  (before, after) =>
    before.itemBuilder === after.itemBuilder &&
    before.rows.length === after.rows.length &&
    before.rows.every((item, index) => item === after.rows[index]),
) as <T>(props: BlockProps<T>) => ReactNode;

const Row = memo(function Row<T>({ item, itemBuilder }: Pick<RowLook<T>, 'itemBuilder'> & { item: T }) {
  return itemBuilder(item);
}) as <T>(props: Pick<RowLook<T>, 'itemBuilder'> & { item: T }) => ReactNode;
