import { ApiConnectionException } from '#api/client/errors.ts';

/**
 * Loads code that isn't part of the start: `await loadCode(() => import('lottie-web'))`. The browser reports a
 * lost network here as a `TypeError`, which would count as a programming error and never be tried again.
 */
export async function loadCode<Code>(load: () => Promise<Code>): Promise<Code> {
  try {
    return await load();
  } catch (cause) {
    throw new ApiConnectionException(undefined, { cause, effect: 'none' });
  }
}
