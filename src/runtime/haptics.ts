/** The short click that a phone gives when a choice moves on by one. Where nothing can vibrate, nothing happens. */
export function selectionClick(): void {
  // Chromium complains about a page that vibrates before it was touched.
  if (navigator.userActivation?.hasBeenActive) navigator.vibrate?.(8);
}
