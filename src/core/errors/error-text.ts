import { ReadableError } from './readable-error.ts';

/** What a screen tells about a failure: the failure's own text where it has one for people. */
export function errorText(error: unknown, otherwise = '操作失败，请稍后重试') {
  return (error instanceof ReadableError && error.message) || otherwise;
}
