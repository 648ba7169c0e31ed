import { DataFormatException } from '#api/client/errors.ts';

/** A JSON object whose keys nobody has looked at yet. */
export type JsonObject = Readonly<Record<string, unknown>>;

export function isJsonObject(value: unknown): value is JsonObject {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** A number that JavaScript can't represent exactly as written: `30.0`, `3e1`, or one with 16 digits and more. */
const unusualNumber = /[:[,]\s*-?(?:\d+\.0+|\d+(?:\.\d+)?[eE][+-]?\d+|\d{16,})\s*[,}\]]/;

const jsonToken = /"(?:[^"\\]|\\.)*"|[{}[\]]|[^\s,:{}[\]"]+/g;

const writtenNumbers = new WeakMap<object, Map<string, string>>();

/**
 * `JSON.parse` that remembers how unusual numbers were written. The result is plain JSON either way;
 * `writtenNumber` returns the source text of such a number.
 */
export function parseJson(text: string): unknown {
  try {
    const json: unknown = JSON.parse(text);
    return unusualNumber.test(text) ? parseRememberingNumbers(text) : json;
  } catch (cause) {
    throw new DataFormatException('Not a JSON text', { cause });
  }
}

/** How the number at a key (or index) of a parsed object or list was written, if that matters. */
export function writtenNumber(holder: object, key: string): string | undefined {
  return writtenNumbers.get(holder)?.get(key);
}

/** Takes a text that `JSON.parse` has accepted, and therefore checks no grammar. */
function parseRememberingNumbers(text: string): unknown {
  const tokens = text.match(jsonToken) ?? [];
  let position = 0;

  function readValue(): unknown {
    const token = tokens[position++] as string;
    if (token !== '{' && token !== '[') return JSON.parse(token);

    const entries: [string, unknown][] = [];
    const written = new Map<string, string>();
    const end = token === '{' ? '}' : ']';
    while (tokens[position] !== end) {
      const key = token === '{' ? (JSON.parse(tokens[position++] as string) as string) : `${entries.length}`;
      const source = tokens[position] as string;
      const value = readValue();
      entries.push([key, value]);
      if (typeof value === 'number') written.set(key, source);
      else written.delete(key);
    }
    position += 1;
    const holder = token === '{' ? Object.fromEntries(entries) : entries.map(([, value]) => value);
    if (written.size > 0) writtenNumbers.set(holder, written);
    return holder;
  }

  return readValue();
}
