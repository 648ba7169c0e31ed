/**
 * Turns Escape and the browser's back button into the phone's back button. The browser only reports that it went
 * back, so a spare history entry lies on top, and the page returns to it each time. It never adds another one in
 * its place: browsers skip what was added without a touch or a key, and the next press would leave the app.
 */
export function watchBackButton(goBack: () => Promise<unknown>): void {
  if (typeof window === 'undefined') return;
  let isReturning = false;
  const addSpareEntry = () => {
    if (history.state !== spareEntry && !isReturning) history.pushState(spareEntry, '');
  };
  window.addEventListener('pointerdown', addSpareEntry, { capture: true });
  window.addEventListener('keydown', addSpareEntry, { capture: true });
  window.addEventListener('popstate', () => {
    if (history.state !== spareEntry) {
      isReturning = true;
      history.forward();
    } else if (isReturning) {
      isReturning = false;
      lastBack = 'browser';
      // WeChat's page lies above all of the app's.
      const foreignPage = document.querySelector('dialog');
      if (foreignPage) foreignPage.close();
      else goBack().catch(leavePage);
    }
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
