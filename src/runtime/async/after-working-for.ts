/**
 * Like `setTimeout`, but for work: while the phone sleeps nothing goes on, so that counts as a tenth of the time at most.
 * Returns how to cancel it.
 */
export function afterWorkingFor(limitMs: number, act: () => void): () => void {
  let timer: ReturnType<typeof setTimeout>;
  const wait = (leftMs: number) => {
    const stepMs = Math.min(leftMs, Math.max(limitMs / 10, 1_000));
    timer = setTimeout(() => (leftMs > stepMs ? wait(leftMs - stepMs) : act()), stepMs);
  };
  wait(limitMs);
  return () => clearTimeout(timer);
}
