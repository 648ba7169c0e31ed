import { DataFormatException } from '#api/client/errors.ts';
import { parseJson } from './parse-json.ts';
import type { JsonReader } from './reader.ts';

/**
 * What this device has stored, perhaps by an older or a newer version of the app. Nothing, if that can't be read: whoever
 * asks then goes on as if it had never been stored.
 */
export function fromStored<Value>(
  reader: JsonReader<Value, unknown>,
  text: string | undefined,
): Value | undefined {
  if (text === undefined) return undefined;
  try {
    return reader.fromJson(parseJson(text));
  } catch (error) {
    if (error instanceof DataFormatException) return undefined;
    throw error;
  }
}
