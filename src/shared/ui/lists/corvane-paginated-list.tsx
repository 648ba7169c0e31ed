import {
  type CSSProperties,
  Fragment,
  memo,
  type ReactNode,
  type Ref,
  useEffect,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
} from 'react';
import { putKeyboardAway } from '#runtime/put-keyboard-away.ts';
import { useStateOf } from '#runtime/state-holder.ts';
import { useOwn } from '#runtime/use-own.ts';
import {
  hasMore,
  type ListPage,
  PaginatedListController,
} from '../../application/paginated-list-controller.ts';
import { CorvaneCircularProgress } from '../states/corvane-circular-progress.tsx';
import { CorvaneErrorState } from '../states/corvane-error-state.tsx';
import { CorvaneListLoadMoreFooter } from './corvane-list-load-more-footer.tsx';
import styles from './corvane-paginated-list.module.css';
import { CorvaneRefresh } from './corvane-refresh.tsx';
import { scrollToTop } from './scroll-to-top.ts';

/** What a screen can ask of its list, by `ref`. */
export interface CorvanePaginatedListHandle {
  /** Loads from the first page on, after something was added or another filter was chosen. */
  reload: (options?: { showLoading?: boolean }) => Promise<void>;
  scrollToTop: () => Promise<void>;
  isNearTop: () => boolean;
}

interface CorvanePaginatedListProps<T> {
  /** Pages are counted from 1. */
  fetchPage: (page: number, pageSize: number) => Promise<ListPage<T>>;
  /** What makes an item the same one on two pages. */
  itemKey: (item: T) => string;
  /** Draws a row. The same function on every render keeps rows from being drawn again. */
  itemBuilder: (item: T) => ReactNode;
  /** Stands between two rows. */
  separator?: ReactNode;
  /** Stands there when the list has nothing. */
  empty: ReactNode;
  /** Scrolls above the rows. */
  header?: ReactNode;
  /** Stands there during the first load: a skeleton. */
  loading?: ReactNode;
  /** A first page that is at hand already. */
  initialPage?: ListPage<T> | undefined;
  pageSize?: number;
  /** Kept free under a translucent bar. */
  topInset?: number;
  padding?: CSSProperties['padding'];
  /** "动态加载失败" */
  errorTitle: string;
  errorMessage?: (error: unknown) => string | undefined;
  /** The person pulled the list down. */
  onManualRefresh?: () => void;
  ref?: Ref<CorvanePaginatedListHandle>;
}

const loadAheadPx = 360;

/** Loads a list page by page while it is scrolled, and shows whatever can happen on the way. */
export function CorvanePaginatedList<T>(props: CorvanePaginatedListProps<T>) {
  const { itemKey, itemBuilder, separator, empty, header, topInset = 0, padding } = props;
  const latest = useRef(props);
  useLayoutEffect(() => {
    latest.current = props;
  });
  const pages = useOwn(
    () =>
      new PaginatedListController<T>({
        fetchPage: (page) => latest.current.fetchPage(page, latest.current.pageSize ?? 20),
        itemKey: (item) => latest.current.itemKey(item),
        initialPage: props.initialPage,
      }),
  );
  const { items, isLoading, isLoadingMore, error, loadMoreError } = useStateOf(pages);
  const scroller = useRef<HTMLDivElement>(null);

  const reload = () => void pages.reload({ showLoading: true });
  useEffect(() => {
    if (!pages.state.items && !pages.state.isRefreshing) void pages.reload({ showLoading: true });
  }, [pages]);

  const loadAhead = () => {
    const view = scroller.current;
    // After a failure only the person goes on.
    if (!view || pages.state.loadMoreError !== undefined || !hasMore(pages.state)) return;
    const remaining = view.scrollHeight - view.clientHeight - view.scrollTop;
    if (remaining <= loadAheadPx) void pages.loadMore();
  };
  // Not only when it is scrolled: the first page may not fill the screen.
  useEffect(loadAhead);

  useImperativeHandle(props.ref, () => ({
    reload: (options) => pages.reload(options),
    scrollToTop: () => scrollToTop(scroller.current),
    isNearTop: () => (scroller.current?.scrollTop ?? 0) <= 24,
  }));

  const obstacle = !items && (isLoading || error !== undefined) && (
    <div className={styles.whole}>
      {isLoading ? (
        (props.loading ?? <CorvaneCircularProgress className={styles.spinner} />)
      ) : (
        <CorvaneErrorState
          title={props.errorTitle}
          message={props.errorMessage?.(error) ?? '请检查网络后重试'}
          actionLabel="重新加载"
          onAction={reload}
        />
      )}
    </div>
  );
  if (obstacle && !header) {
    return (
      <div className={styles.scroller}>
        <div className={styles.content} style={{ paddingTop: topInset }}>
          {obstacle}
        </div>
      </div>
    );
  }

  const hasFooter = isLoadingMore || loadMoreError !== undefined;
  const rows = items && items.length > 0 && (
    <div style={{ padding }}>
      {items.map((item, index) => (
        <Fragment key={itemKey(item)}>
          {index > 0 && separator}
          <Row item={item} itemBuilder={itemBuilder} />
        </Fragment>
      ))}
      {hasFooter && separator}
      <CorvaneListLoadMoreFooter
        isLoading={isLoadingMore}
        error={loadMoreError}
        onRetry={() => void pages.loadMore()}
      />
    </div>
  );
  return (
    <CorvaneRefresh
      onRefresh={() => {
        props.onManualRefresh?.();
        return pages.reload();
      }}
      topInset={topInset}
      scrollRef={scroller}
      onScroll={loadAhead}
    >
      <div className={styles.content} style={{ paddingTop: topInset }} onTouchMove={putKeyboardAway}>
        {header}
        {obstacle || rows || <div className={styles.whole}>{empty}</div>}
      </div>
    </CorvaneRefresh>
  );
}

interface RowProps<T> {
  item: T;
  itemBuilder: (item: T) => ReactNode;
}

const Row = memo(function Row<T>({ item, itemBuilder }: RowProps<T>) {
  return <div className={styles.row}>{itemBuilder(item)}</div>;
}) as <T>(props: RowProps<T>) => ReactNode;
