import { ApiConnectionException, ApiException } from '#api/client/errors.ts';
import { isDiskFull } from '#platform/full-disk.ts';
import { OvertakenRun, UnclearOutcome } from '#runtime/providers/index.ts';
import { ReadableError } from './readable-error.ts';

type ReadableKind = abstract new (...args: never[]) => ReadableError;

/** A refusal by the backend, or no usable answer from it. */
export const requestFailures: readonly ReadableKind[] = [ApiException, ApiConnectionException];

/**
 * The text that a screen shows for a failure: its own one, if it is written for people. A screen that shows
 * the texts of some kinds only names them. Three texts are the same everywhere: that nobody knows yet whether something was
 * done, that an earlier version counts, and that the disk is full.
 */
export function errorText(
  error: unknown,
  otherwise = '操作失败，请稍后重试',
  kinds: readonly ReadableKind[] = [ReadableError],
) {
  if (error instanceof UnclearOutcome || error instanceof OvertakenRun) return error.message;
  if (isDiskFull(error)) return '存储空间不足，请清理手机空间后重试';
  return (kinds.some((kind) => error instanceof kind) && (error as ReadableError).message) || otherwise;
}
