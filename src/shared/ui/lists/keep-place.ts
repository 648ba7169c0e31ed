import { nextFrame } from '#runtime/frames.ts';

/** How far a list is scrolled, in pixels from its top. */
export interface ListPlace {
  scrollOffset: number;
}

/** Scrolls a list to where it was, and notes down where it is from then on. Returns the function that ends it. */
export function keepPlace(scroller: HTMLElement, place: ListPlace): () => void {
  if (place.scrollOffset > 0) {
    // Rows far away have a height only once they were laid out, and remember it then.
    scroller.dataset.measured = '';
    scroller.scrollTop = place.scrollOffset;
    void nextFrame()
      .then(nextFrame)
      .then(() => delete scroller.dataset.measured);
  }
  const note = () => {
    place.scrollOffset = scroller.scrollTop;
  };
  scroller.addEventListener('scroll', note, { passive: true });
  return () => scroller.removeEventListener('scroll', note);
}
