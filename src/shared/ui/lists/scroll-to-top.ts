import { everyFrame } from '#runtime/frames.ts';

const durationMs = 240;

/** Scrolls back to the top. Settles when it is there. */
export function scrollToTop(view: HTMLElement | null): Promise<void> {
  const from = view?.scrollTop ?? 0;
  if (!view || from === 0) return Promise.resolve();
  return new Promise((resolve) => {
    everyFrame((elapsed) => {
      const left = Math.max(0, 1 - elapsed / durationMs);
      view.scrollTop = from * left ** 3;
      if (left === 0) resolve();
      return left > 0;
    });
  });
}
