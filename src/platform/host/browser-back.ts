/**
 * Turns Escape and the browser's back button into the phone's back button. The browser only tells that it went
 * back, so a spare history entry lies on top and is put there again each time it was used up.
 */
export function watchBackButton(goBack: () => Promise<unknown>): void {
  if (typeof window === 'undefined') return;
  const addSpareEntry = () => {
    if (history.state !== spareEntry) history.pushState(spareEntry, '');
  };
  // Browsers skip entries that were added before the person touched the page.
  window.addEventListener('pointerdown', addSpareEntry, { capture: true });
  window.addEventListener('popstate', () => {
    addSpareEntry();
    lastBack = 'browser';
    goBack().catch(leavePage);
  });
  window.addEventListener('keydown', (event) => {
    if (event.key !== 'Escape' || event.defaultPrevented || event.isComposing) return;
    lastBack = 'escape';
    goBack().catch(() => undefined);
  });
}

/** What steps into the background on a phone gives way to the page before it here. Escape never leads that far. */
export function leavePage(): void {
  if (lastBack === 'browser') history.go(-2);
}

const spareEntry = 'spare';
let lastBack: 'browser' | 'escape' | undefined;
