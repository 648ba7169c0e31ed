import { type CSSProperties, type ReactNode, type Ref, useImperativeHandle, useRef } from 'react';
import { putKeyboardAway } from '#runtime/put-keyboard-away.ts';
import { CorvaneListContent, type CorvaneListContentProps } from './corvane-list-content.tsx';
import styles from './corvane-list-view.module.css';
import { CorvaneRefresh } from './corvane-refresh.tsx';
import { scrollToTop } from './glide.ts';

/** What a screen can ask of its list, by `ref`. */
export interface CorvaneListViewHandle {
  scrollToTop: () => Promise<void>;
  isNearTop: () => boolean;
}

export interface CorvaneListViewProps<T> extends Omit<CorvaneListContentProps<T>, 'onResize'> {
  /** Scrolls above the rows. */
  header?: ReactNode;
  /** The person pulled the list down. The animation stays until it is done. */
  onRefresh: () => Promise<unknown>;
  /** Kept free under a translucent bar. */
  topInset?: CSSProperties['top'];
  ref?: Ref<CorvaneListViewHandle>;
  /** For the scrolling part. */
  testId?: string;
}

/**
 * A list that scrolls, can be pulled down, and grows page by page. Its state belongs to a controller.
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
  header,
  onRefresh,
  topInset = 0,
  ref,
  testId,
  ...content
}: CorvaneListViewProps<T>) {
  const scroller = useRef<HTMLDivElement>(null);
  /** Until then the view stays at its top: the rows that came into sight on the way there are still being measured. */
  const topUntil = useRef(0);
  useImperativeHandle(ref, () => ({
    scrollToTop: async () => {
      if (!scroller.current || !(await scrollToTop(scroller.current))) return;
      topUntil.current = performance.now() + 300;
    },
    isNearTop: () => (scroller.current?.scrollTop ?? 0) <= 24,
  }));
  const resized = () => {
    if (scroller.current && performance.now() < topUntil.current) scroller.current.scrollTop = 0;
  };
  const letGo = () => {
    topUntil.current = 0;
  };
  // Nothing is there yet that could be pulled down.
  const isWaiting = !content.items && !header;
  const page = (
    <div
      className={styles.content}
      style={{ paddingTop: topInset }}
      onPointerDown={letGo}
      onTouchMove={putKeyboardAway}
    >
      <div>{header}</div>
      <CorvaneListContent {...content} onResize={resized} />
    </div>
  );
  if (isWaiting) return <div className={styles.scroller}>{page}</div>;
  return (
    <CorvaneRefresh
      onRefresh={onRefresh}
      topInset={topInset}
      className={styles.ground}
      scrollRef={scroller}
      testId={testId}
    >
      {page}
    </CorvaneRefresh>
  );
}
