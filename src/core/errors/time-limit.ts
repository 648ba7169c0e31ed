import { OperationTimeoutException } from '#api/client/errors.ts';
import { afterWorkingFor } from '#runtime/async/after-working-for.ts';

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
