/**
 * Turns each result of a query into values. A row that stayed as it was keeps the very same value, so that
 * screens draw only what changed.
 */
export function rowReader<Row, Value>(read: (row: Row) => Value): (rows: readonly Row[]) => readonly Value[] {
  let known = new Map<string, Value>();
  return (rows) => {
    const current = new Map<string, Value>();
    const values = rows.map((row) => {
      const text = JSON.stringify(row, withBigIntegers);
      const value = known.has(text) ? (known.get(text) as Value) : read(row);
      current.set(text, value);
      return value;
    });
    known = current;
    return values;
  };
}

/** Integers that a number can't hold arrive as these, and JSON has none. */
const withBigIntegers = (_: string, value: unknown) => (typeof value === 'bigint' ? `${value}n` : value);
