import { runMotion } from '#runtime/gestures/motion.ts';
import { tween } from '#runtime/gestures/tween.ts';

/** Scrolls to the top. Settles when it is there, or when a finger holds the view on its way. */
export const scrollToTop = (view: HTMLElement) => glide(view, () => 0, 0.24);

/** The same to the end, wherever that has moved meanwhile. Returns whether it got there. */
export const scrollToEnd = (view: HTMLElement) =>
  glide(view, () => view.scrollHeight - view.clientHeight, 0.18);

function glide(view: HTMLElement, end: () => number, seconds: number): Promise<boolean> {
  const from = view.scrollTop;
  if (Math.abs(end() - from) < 1) return Promise.resolve(true);
  return new Promise((resolve) => {
    const draw = (share: number) => {
      view.scrollTop = from + (end() - from) * share;
    };
    const stop = runMotion(tween({ from: 0, to: 1, seconds }), draw, () => resolve(true));
    const hold = () => {
      stop();
      resolve(false);
    };
    view.addEventListener('pointerdown', hold, { once: true });
  });
}
