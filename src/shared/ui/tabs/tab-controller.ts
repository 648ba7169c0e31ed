import { useState, useSyncExternalStore } from 'react';
import { smoothly } from '#runtime/gestures/less-motion.ts';
import { StateHolder } from '#runtime/state-holder.ts';
import { whenAtRest } from './when-at-rest.ts';

interface TabState {
  readonly selected: number;
  /** In tabs: 1.5 shows half of the second page and half of the third. */
  readonly position: number;
  /** The tab whose page came to rest last. */
  readonly resting: number;
}

/**
 * Otherwise, a page that changes its height before the pages rest has the browser go back to the one before, and pages
 * that a finger has stopped stay between two.
 */
const isSnappingSound = 'onscrollend' in globalThis;

/** What a tab bar and its pages share: which tab is selected, and how far a finger has moved between two. */
export class TabController extends StateHolder<TabState> {
  #pages: HTMLElement | undefined;
  /** The tab that the pages are on their way to after a tap. Those that they pass don't count as seen. */
  #target: number | undefined;

  constructor(selected = 0) {
    super({ selected, position: selected, resting: selected });
  }

  /** Selects a tab at once; its page follows. */
  select(tab: number) {
    if (this.#pages) {
      this.#target = tab === this.state.position ? undefined : tab;
      this.#pages.scrollTo({ left: tab * this.#pages.clientWidth, behavior: smoothly() });
    }
    this.update({ selected: tab });
  }

  /** Whether a tab's page can be seen, in part at least. */
  isInView(tab: number): boolean {
    const { selected, position } = this.state;
    return tab === selected || (this.#target === undefined && Math.abs(tab - position) < 1);
  }

  /** For the element that scrolls from page to page, as its `ref`. */
  readonly attach = (pages: HTMLElement | null) => {
    if (!pages) return;
    this.#pages = pages;
    pages.scrollLeft = this.state.selected * pages.clientWidth;
    const listening = new AbortController();
    const { signal } = listening;
    pages.addEventListener('scroll', () => this.#follow(pages), { signal, passive: true });
    if (!isSnappingSound) whenAtRest(pages, () => this.#arrive(pages), signal);
    // Whoever takes hold of the pages on their way decides again.
    const hold = () => {
      this.#target = undefined;
    };
    pages.addEventListener('pointerdown', hold, { signal });
    pages.addEventListener('wheel', hold, { signal, passive: true });
    return () => {
      listening.abort();
      this.#pages = undefined;
    };
  };

  /** Brings the pages to where the browser should have. */
  #arrive(pages: HTMLElement) {
    this.#follow(pages, true);
    const { position, selected } = this.state;
    if (position !== selected) pages.scrollTo({ left: selected * pages.clientWidth, behavior: smoothly() });
  }

  #follow({ scrollLeft, clientWidth }: HTMLElement, mayRest = isSnappingSound) {
    // A hidden page has no width.
    if (clientWidth === 0) return;
    const position = scrollLeft / clientWidth;
    const nearest = Math.round(position);
    const isThere = mayRest && Math.abs(position - nearest) < 0.01 && nearest === (this.#target ?? nearest);
    if (isThere) this.#target = undefined;
    this.update({
      position: isThere ? nearest : position,
      selected: this.#target ?? nearest,
      resting: isThere ? nearest : this.state.resting,
    });
  }
}

/** Makes the controller of a page with tabs. */
export function useTabController(selected = 0): TabController {
  return useState(() => new TabController(selected))[0];
}

/** The selected tab; the component renders again when it changes. */
export const useSelectedTab = (tabs: TabController): number =>
  useSyncExternalStore(tabs.subscribe, () => tabs.state.selected);
