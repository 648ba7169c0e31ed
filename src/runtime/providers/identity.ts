const identities = new WeakMap<object, number>();
let lastIdentity = 0;

/**
 * A mark that only this very object has. A family whose argument is such an object (an opened order, a page
 * token) says so, since records are compared by value otherwise.
 *
 * ```ts
 * const orderDetail = family((order: Order) => notifier('orderDetail', () => new OrderDetail(order)), identityOf)
 * ```
 */
export function identityOf(object: object): string {
  let identity = identities.get(object);
  if (identity === undefined) {
    identity = ++lastIdentity;
    identities.set(object, identity);
  }
  return `#${identity}`;
}

/** A text that two values share when they are equal: records, arrays and dates by value, the rest by identity. */
export function valueKey(value: unknown): string {
  if (typeof value === 'string') return JSON.stringify(value);
  if (typeof value === 'bigint') return `${value}n`;
  if (typeof value === 'symbol') throw new TypeError('A symbol can’t be compared by value');
  if (typeof value === 'function') return identityOf(value);
  if (typeof value !== 'object' || value === null) return String(value);
  if (Array.isArray(value)) return `[${value.map(valueKey).join()}]`;
  if (value instanceof Date) return `@${value.getTime()}`;
  return isRecord(value) ? recordKey(value) : identityOf(value);
}

function isRecord(value: object): value is Record<string, unknown> {
  const prototype = Object.getPrototypeOf(value);
  return prototype === Object.prototype || prototype === null;
}

/** An absent field and an undefined one are the same question. */
function recordKey(record: Record<string, unknown>): string {
  const fields = Object.keys(record)
    .filter((name) => record[name] !== undefined)
    .sort()
    .map((name) => `${JSON.stringify(name)}:${valueKey(record[name])}`);
  return `{${fields.join()}}`;
}
