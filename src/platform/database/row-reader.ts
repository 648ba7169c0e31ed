const knownValues = new WeakMap<object, WeakMap<object, unknown>>();

/**
 * Turns each result of a query into values. A row that stayed as it was keeps the very same value, also in another query
 * that reads it the same way, so that screens draw only what changed.
 */
export function rowReader<Row extends object, Value>(
  read: (row: Row) => Value,
): (rows: readonly Row[]) => readonly Value[] {
  const known = (knownValues.get(read) ?? new WeakMap()) as WeakMap<Row, Value>;
  knownValues.set(read, known);
  return (rows) =>
    rows.map((row) => {
      if (!known.has(row)) known.set(row, read(row));
      return known.get(row) as Value;
    });
}
