import { useEffect } from 'react';
import { host } from '#platform/host/index.ts';

/** A dark page can open another one and be there again when that closes. */
let darkPages = 0;

/** Draws the clock and the system's icons in white for as long as a dark page fills the screen. */
export function useLightSystemBars() {
  useEffect(() => {
    countDarkPages(1);
    return () => countDarkPages(-1);
  }, []);
}

function countDarkPages(change: 1 | -1) {
  darkPages += change;
  const icons = darkPages > 0 ? 'light' : 'dark';
  // A host without such bars has nothing to draw.
  host.invoke('cn.kestrafe.customer/platform', 'setSystemBars', { icons }).catch(() => undefined);
}
