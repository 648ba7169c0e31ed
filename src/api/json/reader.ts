import { DataFormatException } from '#api/client/errors.ts';
import { writtenNumber } from './parse-json.ts';

/**
 * Reads one JSON value. `Value` is what the app gets, `Wire` what the backend sends.
 *
 * A value of the wrong kind fails with a `DataFormatException`; a missing key arrives as `undefined`.
 */
export interface JsonReader<Value, Wire = Value> {
  /** `written` is the source text of a number that JavaScript may have changed. */
  fromJson(json: unknown, written?: string): Value;
  /** Whether the value is of the right kind. What it holds can still be wrong. */
  accepts(json: unknown, written?: string): boolean;
  /** Carries the type alone and is never there. */
  readonly wire?: () => Wire;
}

/** What the app gets from a declaration: `type Order = ModelOf<typeof Order>`. */
export type ModelOf<Reader> = Reader extends JsonReader<infer Value, infer _Wire> ? Value : never;

/** What the backend sends for it, with the keys that are only checked. */
export type WireOf<Reader> = Reader extends JsonReader<infer _Value, infer Wire> ? Wire : never;

/** A reader that fails for values which `accepts` refuses; `convert` sees only the others. */
export function kind<Value, Wire = Value>(
  name: string,
  accepts: (json: unknown, written?: string) => boolean,
  convert: (json: Wire, written?: string) => Value,
): JsonReader<Value, Wire> {
  return {
    accepts,
    fromJson(json, written) {
      if (!accepts(json, written)) throw new DataFormatException(`Expected ${name}`);
      return convert(json as Wire, written);
    },
  };
}

/** Reads the value at a key of an object or list; a failure names the way to it. */
export function readAt<Value>(reader: JsonReader<Value, unknown>, holder: object, key: string): Value {
  try {
    return reader.fromJson((holder as Record<string, unknown>)[key], writtenNumber(holder, key));
  } catch (error) {
    if (!(error instanceof DataFormatException)) throw error;
    throw new DataFormatException(`${key}: ${error.message}`);
  }
}
