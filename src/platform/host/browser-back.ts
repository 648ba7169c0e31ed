/**
 * Turns Escape and the browser's back button into the phone's back button. The browser only tells us that it
 * went back, so one spare history entry lies on top and is put there again each time it was used up.
 */
export function watchBackButton(goBack: () => Promise<unknown>): void {
  if (typeof window === 'undefined') return;
  const arm = () => {
    if (history.state !== 'armed') history.pushState('armed', '');
  };
  // Browsers skip entries that were added before the person touched the page.
  window.addEventListener('pointerdown', arm, { capture: true });
  window.addEventListener('popstate', () => {
    arm();
    void goBack().catch(() => history.go(-2));
  });
  window.addEventListener('keydown', (event) => {
    if (event.key === 'Escape' && !event.defaultPrevented && !event.isComposing) {
      void goBack().catch(() => undefined);
    }
  });
}
