import { useEffect } from 'react';
import { host } from '#platform/host/index.ts';

/** Draws the clock and the system's icons in white for as long as a dark page fills the screen. */
export function useLightSystemBars() {
  useEffect(() => {
    const draw = (icons: 'light' | 'dark') =>
      void host.invoke('cn.kestrafe.customer/platform', 'setSystemBars', { icons }).catch(() => undefined);
    draw('light');
    return () => draw('dark');
  }, []);
}
