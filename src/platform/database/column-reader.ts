import type { Sqlite3Static, WasmPointer } from '@evolu/sqlite-wasm';

type Read<T> = (statement: WasmPointer, column: number) => T;

/**
 * Reads a column of the row at which a statement stands. The library's own way asks SQLite several times as often for
 * each of them, and a long list has thousands.
 */
export function columnReader({ capi, wasm }: Sqlite3Static): Read<unknown> {
  const typeAt: Read<number> = wasm.exports.sqlite3_column_type;
  const doubleAt: Read<number> = wasm.exports.sqlite3_column_double;
  const integerAt: Read<bigint> = wasm.exports.sqlite3_column_int64;
  const textAt: Read<WasmPointer> = wasm.exports.sqlite3_column_text;
  const blobAt: Read<WasmPointer> = wasm.exports.sqlite3_column_blob;
  const sizeAt: Read<number> = wasm.exports.sqlite3_column_bytes;
  const decoder = new TextDecoder('utf-8', { ignoreBOM: true });
  const bytesAt = (start: WasmPointer, size: number) => wasm.heap8u().subarray(start, start + size);

  return (statement, column) => {
    switch (typeAt(statement, column)) {
      case capi.SQLITE_INTEGER: {
        const value = doubleAt(statement, column);
        return Number.isSafeInteger(value) ? value : integerAt(statement, column);
      }
      case capi.SQLITE_FLOAT:
        return doubleAt(statement, column);
      case capi.SQLITE_TEXT: {
        // In this order: only the text has a size in bytes.
        const start = textAt(statement, column);
        return decoder.decode(bytesAt(start, sizeAt(statement, column)));
      }
      case capi.SQLITE_BLOB: {
        const start = blobAt(statement, column);
        return bytesAt(start, sizeAt(statement, column)).slice();
      }
      default:
        return null;
    }
  };
}
