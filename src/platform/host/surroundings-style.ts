import type { Surroundings } from './contract.ts';
import { host } from './index.ts';

/**
 * Keeps the CSS variables that the styles measure the phone by. Settles when the first picture can be drawn; a
 * host that doesn't answer leaves the styles' own values.
 */
export async function followSurroundings(): Promise<void> {
  host.events('cn.kestrafe.customer/platform/surroundings', apply);
  await host.invoke('cn.kestrafe.customer/platform', 'getSurroundings').then(apply, () => undefined);
}

function apply({ safeArea, keyboardInset, textScale }: Surroundings): void {
  const { style } = document.documentElement;
  style.setProperty('--safe-top', `${safeArea.top}px`);
  // An open keyboard lies above the lower edge of the phone, and nobody has to keep clear of both.
  style.setProperty('--safe-bottom', `${Math.max(0, safeArea.bottom - keyboardInset)}px`);
  style.setProperty('--keyboard-inset', `${keyboardInset}px`);
  style.setProperty('--text-scale', `${textScale}`);
  // The page has made room for the keyboard: what is being typed into moves there.
  if (keyboardInset > 0) document.activeElement?.scrollIntoView({ block: 'nearest' });
}
