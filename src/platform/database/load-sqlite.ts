import initSqlite, { type Sqlite3Static } from '@evolu/sqlite-wasm';

/** Loads SQLite. It warns at every start that one of its storages, which nobody here uses, isn't available. */
export function loadSqlite(): Promise<Sqlite3Static> {
  const warn = (...parts: unknown[]) => {
    if (!String(parts[0]).includes('inability to install OPFS')) console.warn(...parts);
  };
  Object.assign(globalThis, { sqlite3ApiConfig: { warn } });
  return initSqlite();
}
