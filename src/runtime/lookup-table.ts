/**
 * A table for words that come from elsewhere, such as the backend's statuses. One that it doesn't know has no entry; in a
 * plain object `constructor` and `__proto__` would have one.
 *
 * ```ts
 * const labels = lookupTable({ PAID: '已付款' });
 * labels[order.status] ?? '订单';
 * ```
 */
export const lookupTable = <Entry>(
  entries: Readonly<Record<string, Entry>>,
): Readonly<Record<string, Entry>> => Object.assign(Object.create(null), entries);
