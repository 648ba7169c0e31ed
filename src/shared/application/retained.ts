import type { Ref } from '#runtime/providers/index.ts';

const retentionMs = 300_000;

/**
 * Keeps what a provider's build loads for a page until five minutes after the page was left, so that coming back shows it
 * at once, also while it is loaded again. It is loaded again if that has failed before, or if the page was only covered.
 * Nothing is kept as long as there is no data: whoever leaves a page that hangs, and opens it again, has it asked for anew.
 */
export async function retained<T>(ref: Ref, load: Promise<T>): Promise<T> {
  let release = ref.hasValue ? ref.hold() : undefined;
  let loadState: 'loading' | 'failed' | 'loaded' = 'loading';
  let expiry: ReturnType<typeof setTimeout> | undefined;
  let arrivals = 0;
  let someoneLeftWhilePaused = false;

  const expireLater = () => {
    clearTimeout(expiry);
    expiry = setTimeout(() => release?.(), retentionMs);
  };
  const loadAnewUnlessOnlyOpened = () => {
    const arrivalsBefore = arrivals;
    const someoneLeft = someoneLeftWhilePaused;
    // A page that opens makes itself known right after this, one that was covered has done so long ago.
    queueMicrotask(() => {
      if (!ref.alive || ref.paused || loadState === 'loading') return;
      const isUncovered = someoneLeft || arrivals === arrivalsBefore;
      if (isUncovered || loadState === 'failed') ref.invalidateSelf();
    });
  };

  ref.onDispose(() => {
    clearTimeout(expiry);
    release?.();
  });
  ref.onListeners((event) => {
    if (event === 'added') arrivals += 1;
    if (event === 'removed' && ref.paused) someoneLeftWhilePaused = true;
    if (event === 'paused') {
      someoneLeftWhilePaused = false;
      expireLater();
    }
    if (event === 'resumed') {
      clearTimeout(expiry);
      loadAnewUnlessOnlyOpened();
    }
  });
  if (ref.paused) expireLater();

  try {
    const value = await load;
    loadState = 'loaded';
    if (ref.alive) release ??= ref.hold();
    return value;
  } catch (error) {
    loadState = 'failed';
    throw error;
  }
}
