import type { TabController } from './tab-controller.ts';

/**
 * Lets the pages of some tabs share one scroller with the header above them, which a single fling can then cross.
 * Only the resting page has a height. The others lie beside it, moved to where they will be when they rest.
 */
export function shareScrolling(tabs: TabController, content: HTMLElement): () => void {
  const scroller = content.parentElement as HTMLElement;
  const body = content.lastElementChild as HTMLElement;
  const pages = (body.lastElementChild as HTMLElement).children as HTMLCollectionOf<HTMLElement>;
  /** How far each page had moved up below the tab bar when it rested last. */
  const offsets: number[] = [];
  let resting = tabs.state.resting;
  /** The same for the resting page, while the pages move. Whoever scrolls meanwhile scrolls all of them. */
  let start: number | undefined;

  const place = () => {
    const { position, resting: next } = tabs.state;
    // Not `offsetTop`, which is rounded: pages would move a little with every turn.
    const headerHeight = body.getBoundingClientRect().top - content.getBoundingClientRect().top;
    const hiddenHeader = Math.min(scroller.scrollTop, headerHeight);
    const offset = scroller.scrollTop - hiddenHeader;
    start ??= offset;
    offsets[resting] = start;
    for (const [tab, page] of [...pages].entries()) page.style.height = tab === next ? '' : '0';
    if (next !== resting) {
      resting = next;
      const nextOffset = offsets[next] ?? 0;
      // A page that isn't at its top has no header above it: it takes the rest of the header along.
      const way = nextOffset > 0 ? headerHeight - hiddenHeader : 0;
      scroller.scrollTop = hiddenHeader + way + nextOffset + offset - start;
      if (way > 0) {
        content.animate([{ transform: `translateY(${way}px)` }, {}], { duration: 200, easing: 'ease-out' });
      }
      start = nextOffset;
    }
    for (const [tab, page] of [...pages].entries()) {
      page.style.transform = tab === next ? '' : `translateY(${start - (offsets[tab] ?? 0)}px)`;
    }
    if (position === next) start = undefined;
  };
  place();
  return tabs.subscribe(place);
}
