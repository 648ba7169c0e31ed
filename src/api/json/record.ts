import { oneOf } from './kinds.ts';
import { isJsonObject } from './parse-json.ts';
import { type JsonReader, kind, type ModelOf, readAt, type WireOf } from './reader.ts';

type Fields = Readonly<Record<string, JsonReader<unknown, unknown>>>;

/** Keys that may hold `undefined` may be left out, and those that hold nothing else aren't there. */
type WithOptionalKeys<T> = {
  readonly [Key in keyof T as undefined extends T[Key] ? never : Key]: T[Key];
} & {
  readonly [Key in keyof T as undefined extends T[Key]
    ? [T[Key]] extends [undefined]
      ? never
      : Key
    : never]?: T[Key];
};

type Flat<T> = { [Key in keyof T]: T[Key] };

type RecordOf<F extends Fields> = Flat<WithOptionalKeys<{ [Key in keyof F]: ModelOf<F[Key]> }>>;
type RecordWireOf<F extends Fields> = Flat<WithOptionalKeys<{ [Key in keyof F]: WireOf<F[Key]> }>>;

/**
 * A model: one reader a key. Keys without a value are left out of the result.
 *
 * ```ts
 * export const BlockedAccountModel = record({
 *   id: text,                                  // required
 *   displayName: withDefault(text, '澜栖汇用户'),
 *   avatarUrl: optional(text),
 *   isWorker: dropped(optional(boolean)),      // must be in order, isn't kept
 *   blockedAt: timestamp,
 * });
 * export type BlockedAccountModel = ModelOf<typeof BlockedAccountModel>;
 *
 * BlockedAccountModel.fromJson(json);          // the model, or a DataFormatException
 * WireOf<typeof BlockedAccountModel>           // what the backend answers, dropped keys included
 * ```
 */
export function record<const F extends Fields>(fields: F): JsonReader<RecordOf<F>, RecordWireOf<F>> {
  const entries = Object.entries(fields);
  return kind('an object', isJsonObject, (json) => {
    const model: Record<string, unknown> = {};
    for (const [key, reader] of entries) {
      const value = readAt(reader, json, key);
      if (value !== undefined) model[key] = value;
    }
    return model as RecordOf<F>;
  });
}

/** The one key that matters of an object: `property('ticket', text)` reads the ticket itself. */
export function property<const Key extends string, Value, Wire>(
  key: Key,
  reader: JsonReader<Value, Wire>,
): JsonReader<Value, Readonly<Record<Key, Wire>>> {
  return kind('an object', isJsonObject, (json) => readAt(reader, json, key));
}

type Variants = Readonly<Record<string, JsonReader<object, object>>>;

/**
 * An object whose text at one key says which model the rest of it is:
 * `variants('status', { AUTHENTICATED: record({ session }), PHONE_BIND_REQUIRED: record({ bindingTicket }) })`.
 */
export function variants<const Key extends string, const V extends Variants>(
  key: Key,
  models: V,
): JsonReader<
  { [Name in keyof V]: { readonly [K in Key]: Name } & ModelOf<V[Name]> }[keyof V],
  { [Name in keyof V]: { readonly [K in Key]: Name } & WireOf<V[Name]> }[keyof V]
> {
  const names = oneOf(Object.fromEntries(Object.keys(models).map((name) => [name, name])));
  return kind('an object', isJsonObject, (json) => {
    const name = readAt(names, json, key);
    return { [key]: name, ...models[name]?.fromJson(json) } as never;
  });
}
