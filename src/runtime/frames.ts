/**
 * Calls `draw` before every picture with the milliseconds since the first one, until it answers false or the
 * returned function is called.
 */
export function everyFrame(draw: (elapsed: number) => boolean): () => void {
  let start: number | undefined;
  let request = requestAnimationFrame(function step(now) {
    start ??= now;
    // Asked for first, so that `draw` itself can stop the loop.
    request = requestAnimationFrame(step);
    if (!draw(now - start)) cancelAnimationFrame(request);
  });
  return () => cancelAnimationFrame(request);
}

/** Settles before the next picture. A hidden window, and a page without one, draws none and doesn't wait for it. */
export function nextFrame(): Promise<void> {
  return new Promise((resolve) => {
    if (globalThis.document?.hidden === false) requestAnimationFrame(() => resolve());
    else setTimeout(resolve);
  });
}

/** Settles once the page has been drawn as it is now: for work that would hold up the answer to a tap. */
export async function pageDrawn(): Promise<void> {
  await nextFrame();
  await new Promise((resolve) => setTimeout(resolve));
}
