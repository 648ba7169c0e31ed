export * from './kinds.ts';
export * from './modes.ts';
export * from './page.ts';
export { isJsonObject, type JsonObject, parseJson } from './parse-json.ts';
export type { JsonReader, ModelOf, WireOf } from './reader.ts';
export { record } from './record.ts';
