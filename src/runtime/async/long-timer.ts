/** The longest delay that `setTimeout` keeps; it fires at once for a longer one. */
const longestDelayMs = 2 ** 31 - 1;

/** Calls `action` after a delay of any length; returns the way to call it off. */
export function startLongTimer(delayMs: number, action: () => void): () => void {
  let timer: ReturnType<typeof setTimeout>;
  const wait = (restMs: number) => {
    const stepMs = Math.min(restMs, longestDelayMs);
    timer = setTimeout(() => (restMs > stepMs ? wait(restMs - stepMs) : action()), stepMs);
  };
  wait(delayMs);
  return () => clearTimeout(timer);
}
