import { DataFormatException } from '#api/client/errors.ts';
import { isJsonObject, type JsonObject } from './parse-json.ts';
import { type JsonReader, kind, readAt } from './reader.ts';

const isText = (json: unknown) => typeof json === 'string';

/** Kept exactly as received. */
export const text = kind<string>('a text', isText, (json) => json);

export const boolean = kind<boolean>(
  'a boolean',
  (json) => typeof json === 'boolean',
  (json) => json,
);

export const number = kind<number>('a number', Number.isFinite, (json) => json);

/** A number written without fraction and exponent: `3.0` fails. */
export const integer = kind<number>(
  'an integer',
  (json, written = '') => Number.isInteger(json) && !/[.eE]/.test(written),
  (json) => json,
);

/** Any number; its fraction is dropped. */
export const wholeNumber = kind<number>('a number', Number.isFinite, (json) => Math.trunc(json) + 0);

/** A JSON object kept as it is. */
export const jsonObject = kind<JsonObject>('an object', isJsonObject, (json) => json);

/** Any value in its text form. Revisions are read so: they may be larger than JavaScript's exact numbers. */
export const anyAsText = kind<string, string | number | boolean | null | undefined>(
  'any value',
  () => true,
  (json, written) => (typeof json === 'string' ? json : (written ?? JSON.stringify(json ?? null))),
);

/** Any value, kept as it is. */
export const anyValue = kind<unknown>(
  'any value',
  () => true,
  (json) => json,
);

const isoTimestamp =
  /^(\d{4}-\d\d-\d\d)(?:[T ](\d\d:\d\d)(?::(\d\d)(?:[.,](\d{1,3})\d*)?)?(Z|[+-]\d\d(?::?\d\d)?)?)?$/i;

function parseTimestamp(json: string): Date | undefined {
  const [, day, minutes = '00:00', seconds = '00', fraction = '', zone = ''] = isoTimestamp.exec(json) ?? [];
  const offset = zone.length > 1 ? `${zone.slice(0, 3)}:${zone.slice(3).replace(':', '') || '00'}` : zone;
  const instant = new Date(`${day}T${minutes}:${seconds}.${fraction.padEnd(3, '0')}${offset.toUpperCase()}`);
  return Number.isNaN(instant.getTime()) ? undefined : instant;
}

/** An ISO text. Without a zone it is local time, so a date alone is local midnight. */
export const timestamp = kind<Date, string>('a timestamp', isText, (json) => {
  const instant = parseTimestamp(json);
  if (!instant) throw new DataFormatException('Expected a timestamp');
  return instant;
});

/** A timestamp whose text may be anything: one that doesn't parse is left out. */
export const looseTimestamp = kind<Date | undefined, string>('a text', isText, parseTimestamp);

/** A list that fails when one of its elements does. */
export function list<Value, Wire>(
  element: JsonReader<Value, Wire>,
): JsonReader<readonly Value[], readonly Wire[]> {
  return kind('a list', Array.isArray, (json) =>
    json.map((_, index) => readAt(element, json, String(index))),
  );
}

/** A list without those elements that are of another kind. One of the right kind can still fail it. */
export function listOfFitting<Value, Wire>(
  element: JsonReader<Value, Wire>,
): JsonReader<readonly Value[], readonly Wire[]> {
  return kind('a list', Array.isArray, (json) =>
    json.flatMap((item, index) => (element.accepts(item) ? [readAt(element, json, String(index))] : [])),
  );
}

/** A list without those elements that can't be read, whatever is wrong with them. They are logged. */
export function listOfReadable<Value, Wire>(
  element: JsonReader<Value, Wire>,
): JsonReader<readonly Value[], readonly Wire[]> {
  return kind('a list', Array.isArray, (json) =>
    json.flatMap((_, index) => {
      try {
        return [readAt(element, json, String(index))];
      } catch (error) {
        if (!(error instanceof DataFormatException)) throw error;
        console.warn('Left out of a list:', error.message);
        return [];
      }
    }),
  );
}

/** One of the texts of a table, read as the value beside it. */
export function oneOf<const Table extends Readonly<Record<string, unknown>>>(
  table: Table,
): JsonReader<Table[keyof Table], keyof Table & string> {
  return kind(
    `one of ${Object.keys(table).join(', ')}`,
    (json) => typeof json === 'string' && Object.hasOwn(table, json),
    (json) => table[json] as Table[keyof Table],
  );
}

/**
 * A text of a table, read as the value beside it. One that the table doesn't know becomes the fallback, so that
 * the backend can bring new ones; another kind fails.
 */
export function knownText<const Table extends Readonly<Record<string, unknown>>>(
  table: Table,
): JsonReader<Table[keyof Table] | undefined, keyof Table & string>;
export function knownText<const Table extends Readonly<Record<string, unknown>>, const Fallback>(
  table: Table,
  fallback: Fallback,
): JsonReader<Table[keyof Table] | Fallback, keyof Table & string>;
export function knownText(table: Readonly<Record<string, unknown>>, fallback?: unknown) {
  return kind<unknown, string>('a text', isText, (json) =>
    Object.hasOwn(table, json) ? table[json] : fallback,
  );
}

/** An object whose keys are data. Those whose value reads as nothing are left out. */
export function mapOf<Value, Wire>(
  value: JsonReader<Value, Wire>,
): JsonReader<Readonly<Record<string, Exclude<Value, undefined>>>, Readonly<Record<string, Wire>>> {
  return kind('an object', isJsonObject, (json) => {
    const entries = Object.keys(json).map((key) => [key, readAt(value, json, key)] as const);
    return Object.fromEntries(entries.filter(([, read]) => read !== undefined)) as Record<
      string,
      Exclude<Value, undefined>
    >;
  });
}
