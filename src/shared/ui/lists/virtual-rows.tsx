import {
  type FocusEvent,
  Fragment,
  memo,
  type ReactElement,
  type ReactNode,
  type Ref,
  useEffect,
  useImperativeHandle,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import {
  type CustomContainerComponentProps,
  type CustomItemComponentProps,
  Virtualizer,
  type VirtualizerHandle,
} from 'virtua';
import { inTurn, isScrolling } from '#runtime/flight.ts';
import { FlightPause } from '#runtime/flight-pause.ts';
import { NearViewport } from '../images/use-near-viewport.ts';
import { useTextScale } from '../theme/text-scale.tsx';
import { keepPlace, type ListPlace } from './keep-place.ts';
import { placesMoved } from './places-moved.ts';
import { useRowsStart } from './use-rows-start.ts';
import styles from './virtual-rows.module.css';

export interface RowLook<T> {
  /** What makes an item the same one in another list. */
  itemKey: (item: T) => string;
  /** Draws a row. The same function on every render keeps rows from being drawn again. */
  itemBuilder: (item: T) => ReactNode;
  /** Between two rows. */
  separator?: ReactNode;
  /**
   * About how high a row is, with texts of the usual size. If it isn't told, people see rows move when a list of low ones
   * opens (below 130 pixels), or when tall ones are swiped in.
   */
  rowHeight?: number;
}

interface VirtualRowsProps<T> extends RowLook<T> {
  items: readonly T[];
  /** For a list that is taken up again: it begins where it was, and notes down where it is. */
  place?: ListPlace | undefined;
  /** Others come in above: whoever is at the very top goes on seeing the same rows then, too. */
  growsUp?: boolean;
  /** Rows or the view have another size. */
  onResize?: () => void;
  ref?: Ref<VirtualRowsHandle<T>>;
}

export interface VirtualRowsHandle<T> {
  /** Those that can be seen, in part at least. */
  itemsInView: () => readonly T[];
}

/**
 * The rows of a virtualized list, in something that scrolls. Only those near the view exist, so whatever has to outlast
 * them belongs to the items. The row that has the keyboard's focus stays.
 */
export function VirtualRows<T>({
  items,
  itemKey,
  itemBuilder,
  separator,
  place,
  growsUp = false,
  rowHeight = cardHeight,
  onResize,
  ref,
}: VirtualRowsProps<T>) {
  const box = useRef<HTMLDivElement>(null);
  const rows = useRef<VirtualizerHandle>(null);
  const { scroller, start } = useRowsStart(box);
  const textScale = useTextScale();

  // `virtua` begins to listen after this.
  const pause = useRef<FlightPause>(null);
  useLayoutEffect(() => {
    const own = new FlightPause(scroller.current as HTMLElement);
    pause.current = own;
    return () => own.dispose();
  }, [scroller]);

  /** The first and the last row that can be seen. */
  const range = () => {
    const { scrollTop = 0, clientHeight = 0 } = scroller.current ?? {};
    const rowAt = (offset: number) => rows.current?.findItemIndex(offset) ?? 0;
    return { first: rowAt(scrollTop), last: rowAt(scrollTop + clientHeight - 1) };
  };

  // `virtua` knows heights by their places. So when rows come or go, places do at the top first, until what people
  // read has its own again, and then at the end. Nobody sees the step between.
  // Messages that come late stand above what waits to be sent, and push it out of what `virtua` draws. For whoever is near
  // the end, as many of the lowest rows as were in view are therefore drawn at once.
  const [told, setTold] = useState({ items, count: items.length, isAtTop: false, lowest: 0 });
  if (told.items !== items && isContinued(told.items, items, itemKey)) {
    // At once, so that whoever wants to be at the end finds it there.
    setTold({ items, count: items.length, isAtTop: false, lowest: 0 });
  }
  useLayoutEffect(() => {
    if (told.items !== items) {
      // What people see can only stay in its place if that is known.
      pause.current?.end();
      const isTopInView = !growsUp && (scroller.current?.scrollTop ?? 0) <= start;
      const { first, last } = range();
      const { scrollHeight = 0, clientHeight = 0, scrollTop = 0 } = scroller.current ?? {};
      const isNearEnd = growsUp && scrollHeight - clientHeight - scrollTop <= 120;
      const moved = isTopInView ? 0 : placesMoved(told.items, items, itemKey, first);
      setTold({
        items,
        count: moved === 0 ? items.length : told.count + moved,
        isAtTop: moved !== 0,
        lowest: isNearEnd ? last - first + 1 : 0,
      });
    } else if (told.count !== items.length) {
      setTold({ ...told, count: items.length, isAtTop: false });
    }
  });
  const places =
    told.count === told.items.length
      ? told.items
      : Array.from({ length: told.count }, (_, index) => told.items[index]);

  const lowestPlaces = Array.from({ length: told.lowest }, (_, index) => places.length - 1 - index);
  const [focused, setFocused] = useState<string>();
  const focusedPlace = focused === undefined ? -1 : told.items.findIndex((item) => itemKey(item) === focused);
  const noteFocus = ({ target }: FocusEvent) => {
    const row = [...(box.current?.firstElementChild?.children ?? [])].find((each) => each.contains(target));
    const item = told.items[Number((row as HTMLElement | undefined)?.dataset.place)];
    setFocused(item && itemKey(item));
  };

  useLayoutEffect(() => {
    if (place && scroller.current && rows.current) return keepPlace(scroller.current, rows.current, place);
  }, [place, scroller]);

  useImperativeHandle(ref, () => ({
    itemsInView() {
      const { first, last } = range();
      return told.items.slice(first, last + 1);
    },
  }));

  // The list is drawn with every movement. Rows that are the same object don't even compare what they show.
  // biome-ignore lint/correctness/useExhaustiveDependencies: both make other rows
  const drawn = useMemo(() => new Map<number, ReactElement>(), [told, itemBuilder]);
  const rowAt = (item: T | undefined, index: number) => {
    if (item === undefined) return <Fragment key={index} />;
    const known = drawn.get(index);
    if (known) return known;
    const row = (
      <Row
        key={itemKey(item)}
        item={item}
        itemBuilder={itemBuilder}
        separator={index > 0 && separator}
        // Messages differ too much in their heights to be guessed.
        outlineHeight={growsUp ? undefined : () => rows.current?.getItemSize(index)}
      />
    );
    if (drawn.size > mostDrawn) drawn.clear();
    drawn.set(index, row);
    return row;
  };

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only notes where the focus is
    <div
      ref={box}
      className={growsUp ? styles.messages : styles.cards}
      onFocus={noteFocus}
      onBlur={() => setFocused(undefined)}
    >
      <NearViewport value={true}>
        <Virtualizer
          ref={rows}
          as={Places}
          item={Place}
          data={places}
          shift={told.isAtTop}
          scrollRef={scroller}
          startMargin={start}
          keepMounted={[focusedPlace, ...lowestPlaces].filter((place) => place >= 0)}
          cache={place?.heights ?? [[], growsUp ? messageHeight : rowHeight * textScale]}
          onResize={onResize}
        >
          {rowAt}
        </Virtualizer>
      </NearViewport>
    </div>
  );
}

/** Whether the rows stand where they stood, and others came in below them at most. */
function isContinued<T>(before: readonly T[], after: readonly T[], itemKey: (item: T) => string) {
  const hasStayed = (place: number) => itemKey(before[place] as T) === itemKey(after[place] as T);
  return (
    after.length >= before.length && (before.length === 0 || (hasStayed(0) && hasStayed(before.length - 1)))
  );
}

/** The first guess: of lower rows, dozens would be drawn before one is measured. */
const cardHeight = 160;
/** Of one line. If it is more at the very top, what people see moves down; if it is less, nothing could hold it. */
const messageHeight = 48;

/** Several screens of the lowest rows. */
const mostDrawn = 100;

/** Without the style that keeps taps from rows for a moment after each movement. */
const Places = ({ style: { pointerEvents: _, ...style }, ...props }: CustomContainerComponentProps) => (
  <div {...(props as object)} style={style} />
);

/**
 * Visible at once: a new row is measured and put into its place before anybody sees it, and to show it only then would
 * mean to style all that is in it twice.
 */
const Place = ({ index, style: { visibility: _, ...style }, ...props }: CustomItemComponentProps) => (
  <div {...(props as object)} className={styles.row} style={style} data-place={index} />
);

interface RowProps<T> extends Pick<RowLook<T>, 'itemBuilder' | 'separator'> {
  item: T;
  /**
   * How high the row is or may be. While a list is scrolled, several rows can come at once: they begin as outlines,
   * beyond the edge of the view, and are drawn one in each picture.
   */
  outlineHeight: (() => number | undefined) | undefined;
}

function Row<T>({ item, itemBuilder, separator, outlineHeight }: RowProps<T>) {
  const [height, setHeight] = useState(() => (isScrolling() ? outlineHeight?.() : undefined));
  const isOutline = height !== undefined;
  useEffect(() => {
    if (isOutline) return inTurn(() => setHeight(undefined));
  }, [isOutline]);
  if (isOutline) return <div className={styles.outline} style={{ height }} />;
  return (
    <>
      {separator}
      <Content item={item} itemBuilder={itemBuilder} />
    </>
  );
}

const Content = memo(function Content<T>({ item, itemBuilder }: Pick<RowProps<T>, 'item' | 'itemBuilder'>) {
  return itemBuilder(item);
}) as <T>(props: Pick<RowProps<T>, 'item' | 'itemBuilder'>) => ReactNode;
