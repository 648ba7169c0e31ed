/** The short click that a phone gives when a choice moves on by one. Where nothing can vibrate, nothing happens. */
export const selectionClick = () => vibrate(8);

/** Something has come that wants to be noticed. */
export const mediumImpact = () => vibrate(30);

function vibrate(milliseconds: number): void {
  // Chromium complains about a page that vibrates before it was touched.
  if (navigator.userActivation?.hasBeenActive) navigator.vibrate?.(milliseconds);
}
