/** Until pages that no finger holds count as resting. */
const restMs = 100;

/**
 * For Chromium before 114, which doesn't tell when something has stopped scrolling: calls back whenever the pages have
 * moved and stand still, maybe between two of them.
 */
export function whenAtRest(pages: HTMLElement, onRest: () => void, signal: AbortSignal) {
  let isHeld = false;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const wait = () => {
    clearTimeout(timer);
    if (!isHeld && !signal.aborted) timer = setTimeout(onRest, restMs);
  };
  const hold = ({ touches }: TouchEvent) => {
    isHeld = touches.length > 0;
    wait();
  };
  pages.addEventListener('scroll', wait, { signal, passive: true });
  for (const type of ['touchstart', 'touchend', 'touchcancel'] as const) {
    pages.addEventListener(type, hold, { signal, passive: true });
  }
}
