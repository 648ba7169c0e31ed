import { type ProviderOptions, type StreamProvider, streamProvider } from './provider.ts';
import type { Ref } from './ref.ts';

/**
 * Something that changes and can be followed: calls `emit` with the present value and with each later one, until the
 * returned function is called.
 */
export type Followable<T> = (emit: (value: T) => void, fail: (error: unknown) => void) => () => void;

/**
 * What a screen follows, such as a query of a database. While there is nothing to follow it counts as loading.
 *
 * ```ts
 * const chatWindow = family((id: string) => followed('chatWindow', (ref) => ref.watch(chats)?.newest(id, 50)));
 * ```
 */
export function followed<T>(
  name: string,
  source: (ref: Ref) => Followable<T> | undefined,
  options?: ProviderOptions,
): StreamProvider<T> {
  return streamProvider<T>(name, (ref, emit, fail) => source(ref)?.(emit, fail) ?? (() => {}), options);
}
