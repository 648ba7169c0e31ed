import {
  type CSSProperties,
  type ReactNode,
  type Ref,
  useEffect,
  useEffectEvent,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
} from 'react';
import { wayUpAhead } from '#runtime/flight.ts';
import { nextFrame } from '#runtime/frames.ts';
import { putKeyboardAway } from '#runtime/put-keyboard-away.ts';
import styles from './corvane-chat-message-list.module.css';
import { EndKeeper } from './end-keeper.ts';
import { type RowLook, VirtualRows, type VirtualRowsHandle } from './virtual-rows.tsx';

/** What a page can ask of its messages, by `ref`. */
export interface CorvaneChatMessageListHandle {
  scrollToEnd: (options?: { animate?: boolean }) => void;
  /** Whether the newest row is at most 120 pixels away. */
  isNearEnd: () => boolean;
}

interface CorvaneChatMessageListProps<T> extends Omit<RowLook<T>, 'separator'> {
  /** The oldest first. */
  items: readonly T[];
  /** Scrolls above the oldest row. */
  header?: ReactNode;
  /** Scrolls below the newest row. */
  footer?: ReactNode;
  /** Around all of them. */
  padding?: CSSProperties['padding'];
  /** Whether whoever is near the end stays there, whatever comes in, grows, or takes room from the list. */
  follows?: boolean;
  /** The oldest row is less than 120 pixels away, or soon will be. Called again after every change while it is. */
  onNearStart?: () => void;
  /** Somebody has come to the newest row. */
  onEndReached?: () => void;
  /** Which rows can be seen, in part at least. Called when others can, also while the page is covered. */
  onItemsInView?: (items: readonly T[]) => void;
  ref?: Ref<CorvaneChatMessageListHandle>;
  /** For the scrolling part. */
  testId?: string;
}

/**
 * Messages that scroll, the newest at the bottom, where the list begins. Older ones may come in at the top at any time,
 * also while the list flies: nothing that somebody reads moves.
 *
 * ```tsx
 * <CorvaneChatMessageList
 *   ref={list}
 *   items={entries}
 *   itemKey={entryKey}
 *   itemBuilder={entryRow}
 *   onNearStart={() => void controller.loadOlder()}
 * />
 * ```
 */
export function CorvaneChatMessageList<T>({
  items,
  itemKey,
  itemBuilder,
  header,
  footer,
  padding,
  follows = true,
  onNearStart,
  onEndReached,
  onItemsInView,
  ref,
  testId,
}: CorvaneChatMessageListProps<T>) {
  const scroller = useRef<HTMLDivElement>(null);
  const rows = useRef<VirtualRowsHandle<T>>(null);
  const end = useRef<EndKeeper>(null);
  const inView = useRef<readonly T[]>([]);

  const look = useEffectEvent(() => {
    if (!scroller.current || !end.current || items.length === 0) return;
    // Whoever rushes there comes to older ones without a stop.
    if (scroller.current.scrollTop < 120 + wayUpAhead()) onNearStart?.();
    if (end.current.distance <= 1) onEndReached?.();
    const seen = rows.current?.itemsInView() ?? [];
    const before = inView.current;
    inView.current = seen;
    if (seen.length !== before.length || seen.some((item, place) => item !== before[place])) {
      onItemsInView?.(seen);
    }
  });
  const resized = useEffectEvent(() => {
    if (follows) end.current?.stay();
    look();
  });

  useLayoutEffect(() => {
    const view = scroller.current as HTMLElement;
    const keeper = new EndKeeper(view);
    end.current = keeper;
    const scrolled = () => {
      keeper.scrolled();
      look();
    };
    // Also while the rows rest: older ones have to come in time.
    view.addEventListener('scroll', scrolled, { capture: true, passive: true });
    // The rows and the view report their own sizes.
    const sizes = new ResizeObserver(resized);
    for (const part of view.querySelectorAll(`.${styles.beside}`)) sizes.observe(part);
    return () => {
      view.removeEventListener('scroll', scrolled, { capture: true });
      sizes.disconnect();
    };
  }, []);

  const newest = items.at(-1);
  const newestKey = newest && itemKey(newest);
  const lastKey = useRef(newestKey);
  useLayoutEffect(() => {
    const isNext = lastKey.current !== undefined && lastKey.current !== newestKey;
    lastKey.current = newestKey;
    if (follows && end.current?.isNear) void end.current.go({ animate: isNext });
  }, [newestKey, follows]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: also where the newest one stays, such as what waits to be sent
  useLayoutEffect(() => void end.current?.rowsChanged(), [items]);
  useEffect(() => {
    if (items.length > 0) void nextFrame().then(look);
  }, [items]);

  useImperativeHandle(ref, () => ({
    scrollToEnd: (options) => void end.current?.go(options),
    isNearEnd: () => end.current?.isNear ?? true,
  }));

  return (
    <div ref={scroller} className={styles.scroller} onTouchMove={putKeyboardAway} data-testid={testId}>
      <div style={{ padding }}>
        <div className={styles.beside}>{header}</div>
        <VirtualRows
          ref={rows}
          items={items}
          itemKey={itemKey}
          itemBuilder={itemBuilder}
          growsUp
          onResize={() => resized()}
        />
        <div className={styles.beside}>{footer}</div>
      </div>
    </div>
  );
}
