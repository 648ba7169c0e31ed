import type { Surroundings } from './contract.ts';
import { host } from './index.ts';

/** Keeps the CSS variables that the styles measure the phone by. */
export async function followSurroundings(root: HTMLElement = document.documentElement): Promise<void> {
  const apply = ({ safeArea, keyboardInset, textScale }: Surroundings) => {
    root.style.setProperty('--safe-top', `${safeArea.top}px`);
    root.style.setProperty('--safe-bottom', `${safeArea.bottom}px`);
    root.style.setProperty('--keyboard-inset', `${keyboardInset}px`);
    root.style.setProperty('--text-scale', `${textScale}`);
  };
  host.events('cn.kestrafe.customer/platform/surroundings', apply);
  apply(await host.invoke('cn.kestrafe.customer/platform', 'getSurroundings'));
}
