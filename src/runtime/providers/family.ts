import { valueKey } from './identity.ts';
import type { Provider } from './provider.ts';

/** One provider for each argument. */
export interface Family<A, P extends Provider<unknown>> {
  (argument: A): P;
  readonly isFamily: true;
}

/**
 * Declares one provider for each argument. Arguments are compared by value, or by what `by` makes of them.
 *
 * ```ts
 * const orderDetail = family((id: string) =>
 *   asyncProvider('orderDetail', (ref) => ref.watch(orderRepository).load(id)),
 * )
 * useValue(orderDetail('42'))
 * ```
 */
export function family<A, P extends Provider<unknown>>(
  create: (argument: A) => P,
  by: (argument: A) => unknown = (argument) => argument,
): Family<A, P> {
  // A member is remembered as long as anybody still has it in hand: a container that keeps its value, or a screen.
  const members = new Map<string, WeakRef<P>>();
  const forgotten = new FinalizationRegistry<string>((key) => {
    if (!members.get(key)?.deref()) members.delete(key);
  });

  function memberOf(argument: A): P {
    const key = valueKey(by(argument));
    const known = members.get(key)?.deref();
    if (known) return known;
    const declared = create(argument);
    const member: P = { ...declared, name: `${declared.name}(${key})`, family: self };
    members.set(key, new WeakRef(member));
    forgotten.register(member, key);
    return member;
  }

  const self: Family<A, P> = Object.assign(memberOf, { isFamily: true } as const);
  return self;
}
