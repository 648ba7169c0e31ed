import type { FollowedQueries, SqlRows } from './sql-connection.ts';

/** Each row, or the place that the same one had among those that were sent before. */
export type SentRows = readonly (SqlRows[number] | number)[];

/** Sends the results of followed queries: of a long list that changes a little, only the change. */
export class RowSender {
  /** For each query, where the rows were that the receiver has. */
  #places: readonly ReadonlyMap<string, number>[] = [];

  send(results: readonly SqlRows[]): readonly SentRows[] {
    const known = this.#places;
    const places = results.map(() => new Map<string, number>());
    this.#places = places;
    return results.map((rows, query) =>
      rows.map((row, place) => {
        const text = JSON.stringify(row, withBigIntegers);
        places[query]?.set(text, place);
        return known[query]?.get(text) ?? row;
      }),
    );
  }
}

/** Puts them together again. A row that stayed as it was stays the same object. */
export class RowReceiver {
  #results: readonly SqlRows[] = [];

  receive(sent: readonly SentRows[]): readonly SqlRows[] {
    const known = this.#results;
    this.#results = sent.map((rows, query) =>
      rows.map((row) => (typeof row === 'number' ? (known[query]?.[row] as SqlRows[number]) : row)),
    );
    return this.#results;
  }
}

/** Integers that a number can't hold arrive as these, and JSON has none. */
const withBigIntegers = (_: string, value: unknown) => (typeof value === 'bigint' ? `${value}n` : value);

export interface Transfer<End> {
  readonly queries: string;
  readonly rows: End;
}

/**
 * Follows that run the same queries, with other parameters perhaps, share their sender and their receiver: whoever goes
 * on to follow more of a list gets only what they lack.
 */
export function transferFor<End>(
  follows: Iterable<Transfer<End>>,
  { statements }: FollowedQueries,
  create: () => End,
): Transfer<End> {
  const queries = statements.map(({ sql }) => sql).join(';');
  const alike = [...follows].find((other) => other.queries === queries);
  return { queries, rows: alike?.rows ?? create() };
}
