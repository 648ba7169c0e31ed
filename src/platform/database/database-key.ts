import type { SecureStorage } from '../secure-storage/index.ts';

/**
 * The random key that is kept under this name in the secure storage. The first call draws it, and so does one that finds
 * something else there: nothing could ever be opened with that.
 */
export async function databaseKey(storage: SecureStorage, name: string): Promise<string> {
  const kept = await storage.read(name);
  if (kept !== undefined && isDatabaseKey(kept)) return kept;
  const key = Array.from(crypto.getRandomValues(new Uint8Array(32)), (byte) =>
    byte.toString(16).padStart(2, '0'),
  ).join('');
  await storage.write(name, key);
  return key;
}

/** Anything else would be taken for a passphrase, which takes a slow phone half a second to turn into a key. */
export function isDatabaseKey(text: string): boolean {
  return /^[0-9a-f]{64}$/.test(text);
}
