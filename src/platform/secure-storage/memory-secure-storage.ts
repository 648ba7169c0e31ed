import type { SecureStorage } from './secure-storage.ts';

/** Keeps its values until it is dropped: for tests. */
export function memorySecureStorage(initial: Readonly<Record<string, string>> = {}): SecureStorage {
  const values = new Map(Object.entries(initial));
  return {
    read: async (key) => values.get(key),
    write: async (key, value) => void values.set(key, value),
    delete: async (key) => void values.delete(key),
  };
}
