import { OperationTimeoutException } from '#api/client/errors.ts';

/** A timeout: waits for an operation, but no longer than this. The operation itself goes on; its outcome is dropped. */
export async function withTimeLimit<T>(limitMs: number, operation: Promise<T>): Promise<T> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const limit = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new OperationTimeoutException(limitMs)), limitMs);
  });
  try {
    return await Promise.race([operation, limit]);
  } finally {
    clearTimeout(timer);
  }
}
