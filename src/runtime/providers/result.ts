import { AsyncValue } from './async-value.ts';

/** What a build came to. */
export type Result<S> = { readonly value: S } | { readonly error: unknown };

export function unwrap<S>(result: Result<S>): S {
  if ('error' in result) throw result.error;
  return result.value;
}

export function valueIn<S>(result: Result<S> | undefined): S | undefined {
  return result && 'value' in result ? result.value : undefined;
}

/** The error that a build threw or that its `AsyncValue` holds. */
export function failureIn(result: Result<unknown> | undefined): { readonly error: unknown } | undefined {
  if (!result || 'error' in result) return result;
  return result.value instanceof AsyncValue && result.value.hasError ? result.value : undefined;
}

export const isLoading = (result: Result<unknown>): boolean =>
  'value' in result && result.value instanceof AsyncValue && result.value.loading;

export function sameResult(one: Result<unknown> | undefined, other: Result<unknown>): boolean {
  if (!one) return false;
  if ('error' in one) return 'error' in other && one.error === other.error;
  return 'value' in other && Object.is(one.value, other.value);
}
