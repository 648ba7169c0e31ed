/** In pixels per millisecond: two and a half screens a second, of which nobody reads a word. */
const flightSpeed = 2;
const landedMs = 100;

let last = { view: undefined as EventTarget | null | undefined, top: 0, at: -landedMs };
let landing: ReturnType<typeof setTimeout> | undefined;
const waiting = new Set<() => void>();

function follow({ target, timeStamp }: Event) {
  const { scrollTop: top = 0 } = target as Element;
  const speed = target === last.view ? Math.abs(top - last.top) / Math.max(1, timeStamp - last.at) : 0;
  last = { view: target, top, at: timeStamp };
  if (speed < flightSpeed && !isFlying()) return;
  clearTimeout(landing);
  if (speed < flightSpeed) land();
  else landing = setTimeout(land, landedMs);
}

function land() {
  landing = undefined;
  goOn();
}

let isGoingOn = false;

/** With one action for each picture: all of them at once would stop the list where it can be read at last. */
function goOn() {
  if (isGoingOn) return;
  isGoingOn = true;
  requestAnimationFrame(() => {
    isGoingOn = false;
    const [next] = waiting;
    if (!next || isFlying()) return;
    waiting.delete(next);
    next();
    goOn();
  });
}

/** Whether a list moves faster than anybody can read. */
export const isFlying = () => landing !== undefined;

/** Whether a list moves at all. */
export const isScrolling = () => performance.now() - last.at < landedMs;

/** Calls the action at once or, while a list flies, as soon as it is slower. Returns the way to call it off. */
export function onceReadable(action: () => void): () => void {
  if (isFlying()) return inTurn(action);
  action();
  return () => {};
}

/** Calls the action in a picture of its own, and not while a list flies. Returns the way to call it off. */
export function inTurn(action: () => void): () => void {
  waiting.add(action);
  if (!isFlying()) goOn();
  return () => waiting.delete(action);
}

// Scrolling isn't told to what surrounds the list, except on the way down to it.
globalThis.document?.addEventListener('scroll', follow, { capture: true, passive: true });
