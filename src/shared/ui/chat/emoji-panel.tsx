/*
 * Shows a grid of emoji to scroll through and edits the chat's text through the controller it is
 * given. Of the full list, only the chunks near the scroll position are rendered, each placed by
 * its index in a box as high as all rows together, so the scroll length stays right. A tap inserts
 * an emoji and remembers it; a long press on one with skin tones opens a strip whose choice takes
 * the same path. The send button follows the controller through its own subscription.
 */
import { memo, useDeferredValue, useEffect, useMemo, useRef, useState, useSyncExternalStore } from 'react';
import { CorvaneButton } from '../buttons/corvane-button.tsx';
import { CorvaneIconButton } from '../buttons/corvane-icon-button.tsx';
import { CorvanePressable } from '../buttons/corvane-pressable.tsx';
import type { ChatTextController } from './chat-text-controller.ts';
import { drawableEmoji, type EmojiCell, hasSkinTones, skinTones, withSkinTone } from './emoji.ts';
import styles from './emoji-panel.module.css';
import { readRecentEmoji, rememberEmoji } from './recent-emoji.ts';

/**
 * Positions are calculated from these two numbers, not measured. If the styles drew another number
 * of columns or another row height, chunks would overlap or leave gaps.
 */
const columns = 7;
const rowHeight = 56;
/** Only the chunks around the visible ones are in the page. */
const rowsPerChunk = 4;
/**
 * 4 rows of 56 make 224 pixels, and such a chunk holds 28 emoji.
 */
const chunkHeight = rowsPerChunk * rowHeight;

interface EmojiPanelProps {
  controller: ChatTextController;
  /** Without it nothing can be sent now. */
  onSend: (() => void) | undefined;
}

/** All emoji below each other, those used last on top. */
export function EmojiPanel({ controller, onSend }: EmojiPanelProps) {
  // `undefined` until the stored list has been read, which shows an empty box instead of the hint.
  // A failed read counts as an empty list.
  const [recent, setRecent] = useState<readonly EmojiCell[]>();
  const [chunk, setChunk] = useState(0);
  // The rectangle is a snapshot in window coordinates. It goes stale when the grid moves, so
  // scrolling closes the strip.
  const [toned, setToned] = useState<{ readonly emoji: string; readonly cell: DOMRect }>();
  const panel = useRef<HTMLDivElement>(null);
  const all = useRef<HTMLDivElement>(null);

  // What is chosen now appears there the next time: nothing moves beneath the finger.
  useEffect(() => {
    readRecentEmoji().then(
      (emoji) => setRecent(emoji.map((emoji, index) => ({ emoji, category: 'recent', index }))),
      () => setRecent([]),
    );
  }, []);

  // Keeps both functions the same from render to render; otherwise `memo` on the chunks would do
  // nothing, and each change of chunk would render all of them again.
  const actions = useMemo(
    () => ({
      choose(emoji: string, tone?: string) {
        controller.insert(tone ? withSkinTone(emoji, tone) : emoji);
        setToned(undefined);
        // Remembered without its tone, so the recent ones show the plain emoji. The text has
        // already been changed, so a failed write is ignored.
        rememberEmoji(emoji).catch(() => undefined);
      },
      offerTones: (emoji: string, cell: Element) => setToned({ emoji, cell: cell.getBoundingClientRect() }),
    }),
    [controller],
  );

  // Finishes the search for drawable emoji if `findEmojiAhead` hasn't got through it yet; after
  // that it returns the same list at once.
  const emoji = drawableEmoji();
  // The first frame has only what is in sight.
  const ahead = useDeferredValue(2, 0);
  // 1000 emoji make 35.7 chunks, rounded up to 36, the last of which holds 20.
  const chunks = Math.ceil(emoji.length / columns / rowsPerChunk);
  return (
    <div ref={panel} className={styles.panel} data-testid="chatComposerEmojiPanel">
      <div
        className={styles.scroll}
        data-testid="chatComposerEmojiScroll"
        onScroll={({ currentTarget }) => {
          setToned(undefined);
          // How far the full grid has moved past the top, negative while the recent ones are still
          // above it. With the grid at 200 and a scroll position of 900, it is 700, which gives
          // chunk 3, and chunks 2 to 5 are drawn.
          const above = currentTarget.scrollTop - (all.current?.offsetTop ?? 0);
          setChunk(Math.max(0, Math.floor(above / chunkHeight)));
        }}
      >
        <h3 className={styles.heading}>最近使用</h3>
        {recent?.length === 0 && <p className={styles.nothing}>使用过的表情会出现在这里</p>}
        {recent?.length !== 0 && (
          <div className={styles.recent}>{recent && <EmojiGrid cells={recent} {...actions} />}</div>
        )}
        <h3 className={styles.heading}>全部表情</h3>
        <div
          ref={all}
          style={{ height: Math.ceil(emoji.length / columns) * rowHeight, position: 'relative' }}
        >
          {[chunk - 1, chunk, chunk + 1, chunk + 2]
            .filter((index) => index >= 0 && index <= chunk + ahead && index < chunks)
            .map((index) => (
              <EmojiChunk key={index} index={index} {...actions} />
            ))}
        </div>
      </div>
      {toned && <SkinTones {...toned} panel={panel.current} onChosen={actions.choose} />}
      <div className={styles.bar}>
        <CorvaneIconButton
          className={styles.backspace}
          icon="backspace"
          size="large"
          semanticLabel="退格"
          onPressed={() => controller.deleteBackward()}
          testId="chatComposerEmojiBackspace"
        />
        <SendButton controller={controller} onSend={onSend} />
      </div>
    </div>
  );
}

interface EmojiActions {
  choose: (emoji: string) => void;
  offerTones: (emoji: string, cell: Element) => void;
}

/**
 * Renders again only when its index or one of the two functions changes, so chunks that stay in
 * range cost nothing while scrolling.
 */
const EmojiChunk = memo(function EmojiChunk({ index, ...actions }: { index: number } & EmojiActions) {
  const perChunk = columns * rowsPerChunk;
  return (
    <div className={styles.chunk} style={{ top: index * chunkHeight }}>
      <EmojiGrid cells={drawableEmoji().slice(index * perChunk, (index + 1) * perChunk)} {...actions} />
    </div>
  );
});

/**
 * The emoji itself is the key, so one grid must not contain the same emoji twice.
 */
function EmojiGrid({ cells, choose, offerTones }: { cells: readonly EmojiCell[] } & EmojiActions) {
  return (
    <div className={styles.grid}>
      {cells.map(({ emoji, category, index }) => {
        const toned = hasSkinTones(emoji);
        return (
          <CorvanePressable
            key={emoji}
            className={toned ? styles.toned : styles.cell}
            onPressed={() => choose(emoji)}
            // A long press, or the right button.
            onContextMenu={(event) => {
              // Suppresses the browser's own menu on each cell, even where there are no tones to
              // offer.
              event.preventDefault();
              if (toned) offerTones(emoji, event.currentTarget);
            }}
            testId={`chatEmoji:${category}:${index}`}
          >
            {emoji}
          </CorvanePressable>
        );
      })}
    </div>
  );
}

interface SkinTonesProps {
  emoji: string;
  /** Where it stands on the screen. */
  cell: DOMRect;
  panel: HTMLElement | null;
  onChosen: (emoji: string, tone?: string) => void;
}

const toneWidth = 44;

function SkinTones({ emoji, cell, panel, onChosen }: SkinTonesProps) {
  // Both rectangles are in window coordinates, so their differences are positions inside the
  // panel. Without a panel, the limits below put the strip at its upper left corner.
  const within = panel?.getBoundingClientRect() ?? cell;
  const width = toneWidth * (skinTones.length + 1);
  // The plain emoji and five tones take 6 × 44 = 264 pixels. In a panel 375 wide, a cell at 320
  // would push the strip out, so it starts at 103 and ends 8 before the edge. If the panel is too
  // narrow for both margins, the left one wins.
  const left = Math.max(8, Math.min(cell.left - within.left, within.width - width - 8));
  // One row above the cell, overlapping it by 4 pixels: a cell at 200 puts the strip at 148. Near
  // the top it stops at 4 and may cover the cell.
  const top = Math.max(4, cell.top - within.top - rowHeight + 4);
  return (
    <div className={styles.tones} style={{ left, top }} role="menu" aria-label="肤色">
      {[undefined, ...skinTones].map((tone) => (
        <CorvanePressable
          key={tone ?? ''}
          role="menuitem"
          className={styles.cell}
          style={{ width: toneWidth }}
          onPressed={() => onChosen(emoji, tone)}
        >
          {tone ? withSkinTone(emoji, tone) : emoji}
        </CorvanePressable>
      ))}
    </div>
  );
}

function SendButton({ controller, onSend }: EmojiPanelProps) {
  // The snapshot is a boolean, so typing renders the button again only when the text turns blank
  // or stops being so. `listen` is passed on its own and must work without its `this`.
  const isBlank = useSyncExternalStore(controller.listen, () => controller.isBlank);
  return (
    <CorvaneButton
      label="发送"
      size="large"
      onPressed={isBlank ? undefined : onSend}
      testId="chatComposerEmojiSend"
    />
  );
}
