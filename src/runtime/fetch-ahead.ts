import { isScrolling } from './flight.ts';

const laterCode: (() => Promise<unknown>)[] = [];

/** For code that the start goes without: `fetchAhead` also fetches it, before somebody has to wait for it. */
export function fetchedAhead<Load extends () => Promise<unknown>>(load: Load): Load {
  laterCode.push(load);
  return load;
}

/** The first moments belong to what the person came for. */
const calmMs = 5_000;

/**
 * Fetches all of it, one piece after the other and only while there is nothing else to do. From then on every page
 * opens at once, also when the network has gone.
 */
export async function fetchAhead(): Promise<void> {
  await new Promise((resolve) => setTimeout(resolve, calmMs));
  for (const load of laterCode) {
    // The styles of each page have the browser look at everything again: in a list that moves, a frame is lost.
    do await nothingToDo();
    while (isScrolling());
    // Whoever needs it tries again, and shows a failure.
    if (navigator.onLine) await load().catch(() => {});
  }
}

/** Resolves when the page is idle. */
export const nothingToDo = () =>
  new Promise<unknown>((resolve) => {
    // Safari has no such callback.
    if ('requestIdleCallback' in window) requestIdleCallback(resolve);
    else setTimeout(resolve, 100);
  });
