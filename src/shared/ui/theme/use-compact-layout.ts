import { useCallback, useState } from 'react';
import { flushSync } from 'react-dom';
import { useTextScale } from './text-scale.tsx';

interface CompactLayoutOptions {
  /** The least room inside the element for the wide layout, in pixels. */
  minWidth?: number;
  /** The largest text for the wide layout: `18 / 14` where 14 px may grow to 18 px. */
  maxTextScale?: number;
}

/**
 * Says whether what is side by side should be stacked, because the element is narrow or the texts are large:
 *
 * ```tsx
 * const [row, isCompact] = useCompactLayout({ minWidth: 300 });
 * <div ref={row} className={isCompact ? styles.stacked : styles.row}>
 * ```
 *
 * Where only the lengths of the texts decide, `flex-wrap` does it without this.
 */
export function useCompactLayout({ minWidth = 280, maxTextScale = 18 / 14 }: CompactLayoutOptions = {}) {
  const [isNarrow, setNarrow] = useState(false);
  const measure = useCallback(
    (element: HTMLElement | null) =>
      element ? watchWidth(element, (width) => setNarrow(width < minWidth)) : undefined,
    [minWidth],
  );
  const isTextLarge = useTextScale() > maxTextScale;
  return [measure, isNarrow || isTextLarge] as const;
}

const listeners = new Map<Element, (width: number) => void>();

/** One observer for all, since long lists hold many. */
let widths: ResizeObserver | undefined;

function watchWidth(element: Element, listener: (width: number) => void) {
  widths ??= new ResizeObserver((changes) =>
    // Drawn at once, before the picture, so that nothing jumps.
    flushSync(() => {
      for (const { target, contentRect } of changes) {
        // What isn't laid out keeps its layout.
        if (contentRect.width > 0) listeners.get(target)?.(contentRect.width);
      }
    }),
  );
  listeners.set(element, listener);
  widths.observe(element);
  return () => {
    widths?.unobserve(element);
    listeners.delete(element);
  };
}
