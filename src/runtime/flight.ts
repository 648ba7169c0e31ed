/** In pixels per millisecond: four screens a second, of which nobody reads a word. */
const flightSpeed = 3;
const landedMs = 100;

let last = { view: undefined as EventTarget | null | undefined, top: 0, at: 0 };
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
  proceed();
}

/** With one action for each picture: all of them at once would stop the list where it can be read at last. */
function proceed() {
  const [next] = waiting;
  if (!next || isFlying()) return;
  waiting.delete(next);
  next();
  requestAnimationFrame(proceed);
}

/** Whether a list moves faster than anybody can read. */
export const isFlying = () => landing !== undefined;

/** Calls the action at once or, while a list flies, as soon as it is slower. Returns the way to call it off. */
export function onceReadable(action: () => void): () => void {
  if (isFlying()) waiting.add(action);
  else action();
  return () => waiting.delete(action);
}

// Scrolling isn't told to what surrounds the list, except on the way down to it.
globalThis.document?.addEventListener('scroll', follow, { capture: true, passive: true });
