import { clsx } from 'clsx';
import {
  type CSSProperties,
  type ReactNode,
  type Ref,
  type RefObject,
  useEffect,
  useEffectEvent,
  useImperativeHandle,
  useRef,
  useState,
} from 'react';
import animation from '#assets/images/corvane-refresh.svg';
import styles from './corvane-refresh.module.css';
import { pullTrigger, trackPull } from './pull.ts';

interface CorvaneRefreshProps {
  /** Loads again. The animation stays until it is done; what went wrong is for the content to show. */
  onRefresh: () => Promise<unknown>;
  /** Scrolls. */
  children?: ReactNode;
  /** For content that has a scrolling element of its own: draws it with the given `ref`. */
  builder?: (scroller: RefObject<HTMLDivElement | null>) => ReactNode;
  /** Where the animation begins, under a translucent bar for example. */
  topInset?: CSSProperties['top'];
  /** Draws the animation over the content instead of pushing the content down. */
  clamping?: boolean;
  /** The page has no bar: the phone's clock stays readable above what scrolls beneath it. */
  isBeneathClock?: boolean;
  /** For the scrolling part: its padding. */
  className?: string;
  scrollRef?: Ref<HTMLDivElement>;
  testId?: string;
}

/** A scrolling page or list that can be pulled down to load again. It fills the height that it is given. */
export function CorvaneRefresh({
  onRefresh,
  children,
  builder,
  clamping = false,
  isBeneathClock = false,
  topInset = isBeneathClock ? 'var(--safe-top)' : undefined,
  className,
  scrollRef,
  testId,
}: CorvaneRefreshProps) {
  const header = useRef<HTMLDivElement>(null);
  const scroller = useRef<HTMLDivElement>(null);
  const clock = useRef<HTMLDivElement>(null);
  const [isPulled, setPulled] = useState(false);
  const [isRefreshing, setRefreshing] = useState(false);
  useImperativeHandle(scrollRef, () => scroller.current as HTMLDivElement);

  const refresh = useEffectEvent(async () => {
    setRefreshing(true);
    await onRefresh().catch(() => {});
    setRefreshing(false);
  });
  const draw = useEffectEvent((offset: number) => {
    if (!header.current || !scroller.current) return;
    // What begins beneath the clock comes down by its height as well, to leave the animation all of its room.
    const clockHeight = clock.current?.offsetHeight ?? 0;
    const way = offset * (1 + clockHeight / pullTrigger);
    header.current.style.height = `${Math.max(0, way - clockHeight)}px`;
    scroller.current.style.transform = offset === 0 || clamping ? '' : `translateY(${way}px)`;
    setPulled(offset > 0);
  });
  useEffect(() => {
    if (scroller.current) return trackPull(scroller.current, { draw, refresh });
  }, []);
  const noteScroll = () => {
    if (clock.current) clock.current.dataset.covers = String((scroller.current?.scrollTop ?? 0) > 4);
  };

  return (
    <div className={styles.view}>
      <div ref={header} className={styles.header} style={{ top: topInset }}>
        {isPulled && (
          <img
            src={animation}
            width={80}
            height={80}
            alt={isRefreshing ? '正在刷新' : '下拉刷新'}
            data-testid="corvaneRefreshAnimation"
          />
        )}
      </div>
      {builder?.(scroller) ?? (
        <div
          ref={scroller}
          className={clsx(styles.scroller, className)}
          style={{ scrollPaddingTop: topInset }}
          onScroll={isBeneathClock ? noteScroll : undefined}
          data-testid={testId}
        >
          {children}
        </div>
      )}
      {isBeneathClock && <div ref={clock} className={styles.clock} />}
    </div>
  );
}
