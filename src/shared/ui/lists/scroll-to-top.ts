import { runMotion } from '#runtime/gestures/motion.ts';
import { tween } from '#runtime/gestures/tween.ts';

/** Scrolls back to the top. Settles when it is there, or when a finger holds the view on its way. */
export function scrollToTop(view: HTMLElement | null): Promise<void> {
  const from = view?.scrollTop ?? 0;
  if (!view || from === 0) return Promise.resolve();
  return new Promise((resolve) => {
    const draw = (top: number) => {
      view.scrollTop = top;
    };
    const stop = runMotion(tween({ from, to: 0, seconds: 0.24 }), draw, resolve);
    const hold = () => {
      stop();
      resolve();
    };
    view.addEventListener('pointerdown', hold, { once: true });
  });
}
