export * from './kinds.ts';
export * from './modes.ts';
export * from './page.ts';
export { isJsonObject, type JsonObject, parseJson } from './parse-json.ts';
export { type JsonReader, kind, type ModelOf, type WireOf } from './reader.ts';
export { property, record, variants } from './record.ts';
export { fromStored } from './stored.ts';
