import { OperationTimeoutException } from '#api/client/errors.ts';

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

/** A timeout: waits for an operation, but no longer than this. The operation itself goes on; its outcome is dropped. */
export async function withTimeLimit<T>(limitMs: number, operation: Promise<T>): Promise<T> {
  let cancel = () => {};
  const limit = new Promise<never>((_, reject) => {
    cancel = afterWorkingFor(limitMs, () => reject(new OperationTimeoutException(limitMs)));
  });
  try {
    return await Promise.race([operation, limit]);
  } finally {
    cancel();
  }
}
