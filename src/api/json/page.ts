import { list, wholeNumber } from './kinds.ts';
import { withDefault } from './modes.ts';
import { isJsonObject } from './parse-json.ts';
import { type JsonReader, kind, readAt } from './reader.ts';
import { property, record } from './record.ts';

/** The `items` of an answer, in the backend's order. */
export function itemsOf<Value, Wire>(element: JsonReader<Value, Wire>) {
  return property('items', list(element));
}

/**
 * One page of a longer list. What `meta` keeps is beside the items:
 * `pageOf(PostModel, record({ total: integer }))` reads `{ items, total }`.
 */
export function pageOf<Value, Wire, Meta extends object, MetaWire>(
  element: JsonReader<Value, Wire>,
  meta: JsonReader<Meta, MetaWire>,
): JsonReader<
  { readonly items: readonly Value[] } & Meta,
  { readonly items: readonly Wire[]; readonly meta: MetaWire }
> {
  return kind('a page', isJsonObject, (json) => ({
    items: readAt(list(element), json, 'items'),
    ...readAt(meta, json, 'meta'),
  }));
}

/** The `meta` of lists that may come without it, or with a part of it. */
export const optionalPageMeta = withDefault(
  record({
    page: withDefault(wholeNumber, 1),
    pageSize: withDefault(wholeNumber, 20),
    total: withDefault(wholeNumber, 0),
  }),
  { page: 1, pageSize: 20, total: 0 },
);
