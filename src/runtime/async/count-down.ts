/**
 * Reports once a second how many seconds are left, at last 0. Returns the way to stop.
 *
 * ```ts
 * this.stopCounting = countDown(60, (seconds) => { this.state = seconds })
 * ```
 */
export function countDown(seconds: number, onSecond: (secondsLeft: number) => void): () => void {
  // Timers don't run while the person reads the message in another app, so the rest is read from the clock.
  const end = performance.now() + seconds * 1000;
  const timer = setInterval(() => {
    const secondsLeft = Math.max(0, Math.round((end - performance.now()) / 1000));
    if (secondsLeft === 0) clearInterval(timer);
    onSecond(secondsLeft);
  }, 1000);
  return () => clearInterval(timer);
}
