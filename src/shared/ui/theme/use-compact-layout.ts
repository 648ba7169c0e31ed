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
 * Says whether what stands side by side should be stacked, because the element is narrow or the texts are large:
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
    (element: HTMLElement | null) => {
      if (!element) return;
      const observer = new ResizeObserver(([entry]) => {
        // Before the picture, so that nothing jumps.
        if (entry) flushSync(() => setNarrow(entry.contentRect.width < minWidth));
      });
      observer.observe(element);
      return () => observer.disconnect();
    },
    [minWidth],
  );
  const isTextLarge = useTextScale() > maxTextScale;
  return [measure, isNarrow || isTextLarge] as const;
}
