/*
 * Cuts one page out of a list by the request's `page` and `pageSize`, describing only the items on
 * it.
 */
import type { Context } from 'hono';

/** The part of a list that a request asks for. */
export function pageOf<Item, Wire>(
  c: Context,
  items: readonly Item[],
  describe: (item: Item) => Wire,
): {
  readonly items: readonly Wire[];
  readonly meta: { readonly page: number; readonly pageSize: number; readonly total: number };
} {
  const page = Number(c.req.query('page') ?? 1);
  const pageSize = Number(c.req.query('pageSize') ?? 20);
  // Pages count from 1: page 2 of size 20 covers indexes 20 to 39, while `total` counts the whole
  // list.
  return {
    items: items.slice((page - 1) * pageSize, page * pageSize).map(describe),
    meta: { page, pageSize, total: items.length },
  };
}
