const listeners = new Set<() => void>();
let ticker: ReturnType<typeof setInterval> | undefined;

/** Calls `listener` every second, at the same moment as all others, until the returned function is called. */
export function everySecond(listener: () => void): () => void {
  listeners.add(listener);
  ticker ??= setInterval(() => {
    for (const tick of [...listeners]) tick();
  }, 1000);
  return () => {
    listeners.delete(listener);
    if (listeners.size > 0) return;
    clearInterval(ticker);
    ticker = undefined;
  };
}
