import { Broadcast } from '#runtime/broadcast.ts';

const seconds = new Broadcast();
let ticker: ReturnType<typeof setInterval> | undefined;

/** Calls `listener` every second, at the same moment as all others, until the returned function is called. */
export function everySecond(listener: () => void): () => void {
  const stop = seconds.listen(listener);
  ticker ??= setInterval(seconds.emit, 1000);
  return () => {
    stop();
    if (seconds.hasListeners) return;
    clearInterval(ticker);
    ticker = undefined;
  };
}
