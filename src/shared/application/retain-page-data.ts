import type { Ref } from '#runtime/providers/index.ts';

const retentionMs = 300_000;

type LoadState = 'loading' | 'failed' | 'loaded';

/**
 * Keeps the data of a page for five minutes after the page was left, so that coming back shows it at once. A page
 * that was only covered gets it loaded again when it shows again. Call it once in the provider's build.
 */
export function retainPageData(ref: Ref, loadState = (): LoadState => 'loaded'): void {
  if (!ref.alive) return;
  const release = ref.hold();
  let expiry: ReturnType<typeof setTimeout> | undefined;
  let arrivals = 0;
  let someoneLeftWhilePaused = false;

  const expireLater = () => {
    clearTimeout(expiry);
    expiry = setTimeout(release, retentionMs);
  };
  const loadAnewUnlessOnlyOpened = () => {
    const arrivalsBefore = arrivals;
    const someoneLeft = someoneLeftWhilePaused;
    // A page that opens makes itself known right after this, one that was covered has done so long ago.
    queueMicrotask(() => {
      if (!ref.alive || ref.paused || loadState() === 'loading') return;
      const isUncovered = someoneLeft || arrivals === arrivalsBefore;
      if (isUncovered || loadState() === 'failed') ref.invalidateSelf();
    });
  };

  ref.onDispose(() => {
    clearTimeout(expiry);
    release();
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
}

/**
 * The same around the load of the data. Who leaves while it is loaded again finds the old data next time, which is loaded
 * once more if that has failed. Nothing is kept of a load that has only failed.
 */
export async function retained<T>(ref: Ref, load: Promise<T>): Promise<T> {
  let state: LoadState = 'loading';
  const isReload = ref.hasValue;
  if (isReload) retainPageData(ref, () => state);
  try {
    const value = await load;
    state = 'loaded';
    if (!isReload) retainPageData(ref);
    return value;
  } catch (error) {
    state = 'failed';
    throw error;
  }
}
