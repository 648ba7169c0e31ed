import type { CacheSnapshot, VirtualizerHandle } from 'virtua';

/** Where somebody was in a list. */
export interface ListPlace {
  /** In pixels from the top. */
  scrollOffset: number;
  /** Of the rows that were seen. */
  heights?: CacheSnapshot | undefined;
}

/** Scrolls a list to where it was, and notes down where it is from then on. Returns the function that ends it. */
export function keepPlace(scroller: HTMLElement, rows: VirtualizerHandle, place: ListPlace): () => void {
  scroller.scrollTop = place.scrollOffset;
  const note = () => {
    place.scrollOffset = scroller.scrollTop;
  };
  scroller.addEventListener('scroll', note, { passive: true });
  return () => {
    scroller.removeEventListener('scroll', note);
    place.heights = rows.cache;
  };
}
