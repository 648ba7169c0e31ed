import { DataFormatException } from '#api/client/errors.ts';
import type { JsonReader } from './reader.ts';

type Missing = null | undefined;

const isMissing = (json: unknown) => json === null || json === undefined;

/** A missing key or `null` becomes the default; another kind fails. */
export function withDefault<Value, Wire>(
  reader: JsonReader<Value, Wire>,
  value: NoInfer<Value>,
): JsonReader<Value, Wire | Missing> {
  return {
    accepts: (json, written) => isMissing(json) || reader.accepts(json, written),
    fromJson: (json, written) => (isMissing(json) ? value : reader.fromJson(json, written)),
  };
}

/** A missing key or `null` is left out; another kind fails. */
export function optional<Value, Wire>(
  reader: JsonReader<Value, Wire>,
): JsonReader<Value | undefined, Wire | Missing> {
  return withDefault<Value | undefined, Wire>(reader, undefined);
}

/** Whatever is missing or of another kind becomes the fallback. A value of the right kind can still fail. */
export function lenient<Value, Wire>(
  reader: JsonReader<Value, Wire>,
  fallback: NoInfer<Value>,
): JsonReader<Value, Wire | Missing>;
export function lenient<Value, Wire>(
  reader: JsonReader<Value, Wire>,
): JsonReader<Value | undefined, Wire | Missing>;
export function lenient<Value, Wire>(
  reader: JsonReader<Value, Wire>,
  fallback?: Value,
): JsonReader<Value | undefined, Wire | Missing> {
  return {
    accepts: () => true,
    fromJson: (json, written) => (reader.accepts(json, written) ? reader.fromJson(json, written) : fallback),
  };
}

/** Left out unless all of it is in order; never fails. */
export function whereReadable<Value, Wire>(
  reader: JsonReader<Value, Wire>,
): JsonReader<Value | undefined, Wire | Missing> {
  return {
    accepts: () => true,
    fromJson(json, written) {
      try {
        return reader.fromJson(json, written);
      } catch (error) {
        if (error instanceof DataFormatException) return undefined;
        throw error;
      }
    },
  };
}

/** True for `true` alone; never fails. */
export const trueOnlyWhenTrue: JsonReader<boolean, boolean | Missing> = {
  accepts: () => true,
  fromJson: (json) => json === true,
};

/** False for `false` alone; never fails. */
export const trueUnlessFalse: JsonReader<boolean, boolean | Missing> = {
  accepts: () => true,
  fromJson: (json) => json !== false,
};

/** A key that must be in order, although the app keeps nothing of it. */
export function dropped<Wire>(reader: JsonReader<unknown, Wire>): JsonReader<undefined, Wire> {
  return mapped(reader, () => undefined);
}

/** Makes something else of what was read. `json` is the value as it came. */
export function mapped<Value, Wire, Result>(
  reader: JsonReader<Value, Wire>,
  convert: (value: Value, json: Wire) => Result,
): JsonReader<Result, Wire> {
  return {
    accepts: reader.accepts,
    fromJson: (json, written) => convert(reader.fromJson(json, written), json as Wire),
  };
}
