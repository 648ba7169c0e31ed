import { promisifyRequest } from 'idb-keyval';
import { SerialQueue } from '#runtime/async/serial-queue.ts';
import type { SecureStorage } from './secure-storage.ts';

/**
 * Values in IndexedDB, encrypted with a key that the browser keeps and never hands out. What was read or
 * written once is answered from memory.
 */
export class EncryptedSecureStorage implements SecureStorage {
  /** One step at a time, or a read could bring back what a write has just replaced. */
  readonly #steps = new SerialQueue();
  readonly #memory = new Map<string, string | undefined>();
  #vault: Vault | undefined;

  read(name: string): Promise<string | undefined> {
    return this.#steps.run(async () => {
      if (!this.#memory.has(name)) {
        const { database, key } = await this.#open();
        const sealed: Sealed | undefined = await get(database, 'values', name);
        this.#memory.set(name, sealed && (await decrypt(key, name, sealed)));
      }
      return this.#memory.get(name);
    });
  }

  write(name: string, value: string): Promise<void> {
    return this.#steps.run(async () => {
      const { database, key } = await this.#open();
      const sealed = await encrypt(key, name, value);
      await change(database, 'values', (values) => values.put(sealed, name));
      this.#memory.set(name, value);
    });
  }

  delete(name: string): Promise<void> {
    return this.#steps.run(async () => {
      const { database } = await this.#open();
      await change(database, 'values', (values) => values.delete(name));
      this.#memory.set(name, undefined);
    });
  }

  async #open(): Promise<Vault> {
    this.#vault ??= await openVault();
    return this.#vault;
  }
}

type Vault = { readonly database: IDBDatabase; readonly key: CryptoKey };
type StoreName = 'keys' | 'values';
type Sealed = { readonly iv: Uint8Array<ArrayBuffer>; readonly data: ArrayBuffer };

async function openVault(): Promise<Vault> {
  // Without this the browser may clear everything that the app keeps when the disk runs full.
  void navigator.storage.persist();
  const request = indexedDB.open('secure-storage', 1);
  request.onupgradeneeded = () => {
    request.result.createObjectStore('keys' satisfies StoreName);
    request.result.createObjectStore('values' satisfies StoreName);
  };
  const database = await promisifyRequest(request);
  return { database, key: (await get(database, 'keys', 'key')) ?? (await makeKey(database)) };
}

async function makeKey(database: IDBDatabase): Promise<CryptoKey> {
  const extractable = false;
  const algorithm = { name: 'AES-GCM', length: 256 };
  const key = await crypto.subtle.generateKey(algorithm, extractable, ['encrypt', 'decrypt']);
  await change(database, 'keys', (keys) => keys.add(key, 'key'));
  return key;
}

function get<T>(database: IDBDatabase, store: StoreName, name: string): Promise<T | undefined> {
  return promisifyRequest(database.transaction(store).objectStore(store).get(name));
}

/** Resolves when the change has reached the disk, not only the system's buffers. */
function change(
  database: IDBDatabase,
  store: StoreName,
  apply: (store: IDBObjectStore) => void,
): Promise<void> {
  const transaction = database.transaction(store, 'readwrite', { durability: 'strict' });
  apply(transaction.objectStore(store));
  return promisifyRequest(transaction);
}

async function encrypt(key: CryptoKey, name: string, value: string): Promise<Sealed> {
  const iv = crypto.getRandomValues(new Uint8Array(12));
  const data = await crypto.subtle.encrypt(cipher(name, iv), key, new TextEncoder().encode(value));
  return { iv, data };
}

async function decrypt(key: CryptoKey, name: string, { iv, data }: Sealed): Promise<string> {
  return new TextDecoder().decode(await crypto.subtle.decrypt(cipher(name, iv), key, data));
}

/** The value's name is sealed in with it, so that nobody can swap two stored values. */
function cipher(name: string, iv: Uint8Array<ArrayBuffer>): AesGcmParams {
  return { name: 'AES-GCM', iv, additionalData: new TextEncoder().encode(name) };
}
