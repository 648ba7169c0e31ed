import { promisifyRequest } from 'idb-keyval';
import type { SecureStorage } from './secure-storage.ts';

const encryptionKeyName = 'encryption-key';

type Sealed = { readonly iv: Uint8Array<ArrayBuffer>; readonly data: ArrayBuffer };

/**
 * Values in IndexedDB, encrypted with a key that the browser keeps and never hands out. What was read or
 * written once is answered from memory.
 */
export function encryptedSecureStorage(databaseName = 'secure-storage'): SecureStorage {
  const memory = new Map<string, string | undefined>();
  const vault = once(async () => {
    const database = await open(databaseName);
    return { database, encryptionKey: await encryptionKeyOf(database) };
  });

  // One step at a time: a read must not bring back what a write has just replaced.
  let last: Promise<unknown> = Promise.resolve();
  const inTurn = <T>(work: () => Promise<T>): Promise<T> => {
    const result = last.then(work);
    last = result.catch(() => undefined);
    return result;
  };

  return {
    read: (key) =>
      inTurn(async () => {
        if (!memory.has(key)) {
          const { database, encryptionKey } = await vault();
          const sealed: Sealed | undefined = await promisifyRequest(store(database, 'values').get(key));
          memory.set(key, sealed && (await decrypt(encryptionKey, key, sealed)));
        }
        return memory.get(key);
      }),
    write: (key, value) =>
      inTurn(async () => {
        const { database, encryptionKey } = await vault();
        const sealed = await encrypt(encryptionKey, key, value);
        await change(database, 'values', (values) => values.put(sealed, key));
        memory.set(key, value);
      }),
    delete: (key) =>
      inTurn(async () => {
        const { database } = await vault();
        await change(database, 'values', (values) => values.delete(key));
        memory.set(key, undefined);
      }),
  };
}

type StoreName = 'keys' | 'values';

function open(name: string): Promise<IDBDatabase> {
  const request = indexedDB.open(name, 1);
  request.onupgradeneeded = () => {
    request.result.createObjectStore('keys' satisfies StoreName);
    request.result.createObjectStore('values' satisfies StoreName);
  };
  return promisifyRequest(request);
}

function store(database: IDBDatabase, name: StoreName): IDBObjectStore {
  return database.transaction(name).objectStore(name);
}

/** Resolves when the change has reached the disk, not only the system's buffers. */
async function change(
  database: IDBDatabase,
  name: StoreName,
  apply: (store: IDBObjectStore) => void,
): Promise<void> {
  const transaction = database.transaction(name, 'readwrite', { durability: 'strict' });
  apply(transaction.objectStore(name));
  await promisifyRequest(transaction);
}

async function encryptionKeyOf(database: IDBDatabase): Promise<CryptoKey> {
  const stored: CryptoKey | undefined = await promisifyRequest(
    store(database, 'keys').get(encryptionKeyName),
  );
  if (stored !== undefined) return stored;
  const made = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, [
    'encrypt',
    'decrypt',
  ]);
  await change(database, 'keys', (keys) => keys.add(made, encryptionKeyName));
  return made;
}

/** The value's name is sealed in with it, so that nobody can swap two stored values. */
function cipher(name: string, iv: Uint8Array<ArrayBuffer>): AesGcmParams {
  return { name: 'AES-GCM', iv, additionalData: new TextEncoder().encode(name) };
}

async function encrypt(key: CryptoKey, name: string, value: string): Promise<Sealed> {
  const iv = crypto.getRandomValues(new Uint8Array(12));
  const data = await crypto.subtle.encrypt(cipher(name, iv), key, new TextEncoder().encode(value));
  return { iv, data };
}

async function decrypt(key: CryptoKey, name: string, { iv, data }: Sealed): Promise<string> {
  return new TextDecoder().decode(await crypto.subtle.decrypt(cipher(name, iv), key, data));
}

/** The result of the first successful call; a failure is tried again. */
function once<T>(make: () => Promise<T>): () => Promise<T> {
  let made: Promise<T> | undefined;
  return () => {
    made ??= make().catch((error) => {
      made = undefined;
      throw error;
    });
    return made;
  };
}
