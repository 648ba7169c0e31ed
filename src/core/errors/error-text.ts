import { ApiConnectionException, ApiException } from '#api/client/errors.ts';
import { ReadableError } from './readable-error.ts';

type ReadableKind = abstract new (...args: never[]) => ReadableError;

/** A refusal by the backend, or no usable answer from it. */
export const requestFailures: readonly ReadableKind[] = [ApiException, ApiConnectionException];

/**
 * What a screen tells about a failure: the failure's own text where it has one for people. A screen that
 * tells the text of some kinds only names them.
 */
export function errorText(
  error: unknown,
  otherwise = '操作失败，请稍后重试',
  kinds: readonly ReadableKind[] = [ReadableError],
) {
  return (kinds.some((kind) => error instanceof kind) && (error as ReadableError).message) || otherwise;
}
