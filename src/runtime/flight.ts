/** In pixels per millisecond: two and a half screens a second, of which nobody reads a word. */
const flightSpeed = 2;
/** Below it a flight is over: whoever throws a list again and again goes on flying. */
const landingSpeed = 1.5;
const landedMs = 100;

let last = {
  view: undefined as EventTarget | null | undefined,
  top: 0,
  height: 0,
  at: -landedMs,
  step: 0,
  speed: 0,
  isUpwards: false,
};
let landing: ReturnType<typeof setTimeout> | undefined;
const landed = new Set<() => void>();
const waiting = new Set<() => void>();

function follow({ target, timeStamp, isTrusted }: Event) {
  // Nothing has moved when a list is only told where it is.
  if (!isTrusted) return;
  const { scrollTop: top = 0, scrollHeight: height = 0 } = target as Element;
  const ms = Math.max(1, timeStamp - last.at);
  const way = target === last.view && ms < landedMs ? wayOf(top - last.top, height - last.height) : 0;
  const step = Math.abs(way) / ms;
  // One great step is no flight yet: somebody put the list somewhere else. One small step doesn't end it.
  const speed = isFlying() ? Math.max(step, last.step) : Math.min(step, last.step);
  last = { view: target, top, height, at: timeStamp, step, speed, isUpwards: way < 0 };
  const isFast = speed >= (isFlying() ? landingSpeed : flightSpeed);
  if (!isFast && !isFlying()) return;
  clearTimeout(landing);
  if (isFast) landing = setTimeout(land, landedMs);
  else land();
}

/** Rows that come in above move the list as well, but nobody along it. */
const wayOf = (moved: number, grown: number) =>
  Math.abs(moved - grown) < Math.abs(moved) ? moved - grown : moved;

function land() {
  landing = undefined;
  for (const action of landed) action();
  landed.clear();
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

/** How far up the list that moves gets in half a second, if nothing holds it up. */
export const wayUpAhead = () => (isScrolling() && last.isUpwards ? last.speed * 500 : 0);

/** Calls the action when the flight is over. Returns the way to call it off. */
export function onceLanded(action: () => void): () => void {
  landed.add(action);
  return () => landed.delete(action);
}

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
