import { isScrolling } from './flight.ts';

const laterCode = new Set<() => Promise<unknown>>();

/** For code that the start goes without: `fetchAhead` prefetches it, before somebody has to wait for it. */
export function fetchedAhead<Load extends () => Promise<unknown>>(load: Load): Load {
  laterCode.add(load);
  return load;
}

/** The first moments belong to what the person came for. */
const delayAfterStartMs = 5_000;
/** Until what the network has lost is fetched again. An update may have removed it: then that is asked less and less often. */
const shortestPauseMs = 30_000;
const longestPauseMs = 3_600_000;

/**
 * Fetches all of it, one piece after the other and only while there is nothing else to do. From then on every page
 * opens at once, also when the network has gone.
 */
export async function fetchAhead(): Promise<void> {
  let pauseMs = shortestPauseMs;
  await wait(delayAfterStartMs);
  while (laterCode.size > 0) {
    const missing = laterCode.size;
    let isOutOfReach = false;
    for (const load of laterCode) {
      // The styles of each page have the browser look at everything again: in a list that moves, a frame is lost.
      do await nothingToDo();
      while (isScrolling());
      if (!navigator.onLine) {
        isOutOfReach = true;
        break;
      }
      // Whoever needs it earlier tries again, too, and shows a failure.
      await load().then(
        () => laterCode.delete(load),
        (error) => {
          // Only a failed request has one: phones often say that they are online when they aren't.
          isOutOfReach = Object(error).effect !== undefined;
        },
      );
      if (isOutOfReach) {
        // The others would get lost, too, unless it is only this one: so the next round begins with another.
        laterCode.delete(load);
        laterCode.add(load);
        break;
      }
    }
    const hasFetched = laterCode.size < missing;
    await wait(pauseMs);
    pauseMs = hasFetched || isOutOfReach ? shortestPauseMs : Math.min(2 * pauseMs, longestPauseMs);
  }
}

const wait = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));

/** Resolves when the page is idle. */
export const nothingToDo = () =>
  new Promise<unknown>((resolve) => {
    // Safari has no such callback.
    if ('requestIdleCallback' in window) requestIdleCallback(resolve);
    else setTimeout(resolve, 100);
  });
