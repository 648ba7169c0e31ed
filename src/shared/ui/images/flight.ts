/** In pixels per millisecond: four screens a second, of which nobody sees a thing. */
const flightSpeed = 3;
const landedMs = 100;

let last = { view: undefined as EventTarget | null | undefined, top: 0, at: 0 };
let landing: ReturnType<typeof setTimeout> | undefined;
let waiting: (() => void)[] = [];

function follow({ target, timeStamp }: Event) {
  const { scrollTop: top = 0 } = target as Element;
  const speed = target === last.view ? Math.abs(top - last.top) / Math.max(1, timeStamp - last.at) : 0;
  last = { view: target, top, at: timeStamp };
  if (speed < flightSpeed && landing === undefined) return;
  clearTimeout(landing);
  if (speed < flightSpeed) land();
  else landing = setTimeout(land, landedMs);
}

function land() {
  landing = undefined;
  const actions = waiting;
  waiting = [];
  for (const action of actions) action();
}

/** Calls the action at once or, while a list flies faster than anybody can read, as soon as it is slower. */
export function onceReadable(action: () => void) {
  if (landing === undefined) action();
  else waiting.push(action);
}

// Scrolling isn't told to what surrounds the list, except on the way down to it.
globalThis.document?.addEventListener('scroll', follow, { capture: true, passive: true });
