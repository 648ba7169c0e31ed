interface VirtualKeyboard extends EventTarget {
  overlaysContent: boolean;
  readonly boundingRect: DOMRect;
}

const virtualKeyboard = (): VirtualKeyboard | undefined =>
  (globalThis.navigator as Navigator & { virtualKeyboard?: VirtualKeyboard })?.virtualKeyboard;

/** How much of the page the keyboard on the screen covers. */
export function keyboardInset(): number {
  const keyboard = virtualKeyboard();
  if (keyboard) return keyboard.boundingRect.height;
  const { visualViewport } = globalThis;
  // Enlarged by two fingers, the page shows a part of itself, and no keyboard is to blame.
  if (!visualViewport || visualViewport.scale > 1) return 0;
  return Math.max(0, Math.round(innerHeight - visualViewport.height));
}

export function watchKeyboard(changed: () => void): void {
  const keyboard = virtualKeyboard();
  if (keyboard) {
    // The browser leaves the page as it is, and the page makes room by itself.
    keyboard.overlaysContent = true;
    keyboard.addEventListener('geometrychange', changed);
  } else {
    globalThis.visualViewport?.addEventListener('resize', changed);
  }
}
