import { SerialQueue } from '#runtime/async/serial-queue.ts';
import { files } from '../files/index.ts';
import { isDiskFull } from '../full-disk.ts';
import { host } from '../host/index.ts';
import type { SecureStorage } from './secure-storage.ts';

const platform = 'cn.kestrafe.customer/platform';

/** A little less than a session is waited for: whoever comes next opens the vault again. */
const answerLimitMs = 7_000;

/**
 * Values in IndexedDB, encrypted with a key that the phone's key store has wrapped, so a copy of the browser's files
 * opens nothing. What was read or written once is answered from memory.
 */
export class EncryptedSecureStorage implements SecureStorage {
  /** One after another. A read waits for the changes before it, but no change waits for a read, which may hang. */
  readonly #changes = new SerialQueue();
  readonly #memory = new Map<string, string | undefined>();
  #vault: Promise<Vault> | undefined;

  async read(name: string): Promise<string | undefined> {
    await this.#changes.run(() => {});
    if (!this.#memory.has(name)) {
      const value = await inTime(readValue(await this.#open(), name));
      // A change that was made meanwhile is newer.
      if (!this.#memory.has(name)) this.#memory.set(name, value);
    }
    return this.#memory.get(name);
  }

  write(name: string, value: string): Promise<void> {
    return this.#change(name, value, async ({ database, key }) => {
      const sealed = await encrypt(key, name, value);
      await change(database, 'values', (values) => values.put(sealed, name));
    });
  }

  delete(name: string): Promise<void> {
    return this.#change(name, undefined, ({ database }) =>
      change(database, 'values', (values) => values.delete(name)),
    );
  }

  #change(name: string, value: string | undefined, store: (vault: Vault) => Promise<void>): Promise<void> {
    return this.#changes.run(async () => {
      const opening = this.#open();
      try {
        await store(await opening);
        this.#memory.set(name, value);
      } catch (error) {
        // After a failure the browser may refuse every further change until its database is opened again.
        if (this.#vault === opening) this.#vault = undefined;
        void opening.then(
          ({ database }) => database.close(),
          () => undefined,
        );
        throw await reasonOf(error);
      }
    });
  }

  #open(): Promise<Vault> {
    if (this.#vault) return this.#vault;
    const vault = inTime(openVault());
    const forget = () => {
      if (this.#vault === vault) this.#vault = undefined;
    };
    vault.then(({ database }) => {
      // The browser may close it at any time, when the phone runs out of memory for instance.
      database.onclose = forget;
    }, forget);
    this.#vault = vault;
    return vault;
  }
}

/** The browser's database sometimes never answers. Then the caller must get an error. */
function inTime<T>(answer: Promise<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    const limit = setTimeout(() => reject(new Error('The secure storage does not answer')), answerLimitMs);
    answer.then(resolve, reject).finally(() => clearTimeout(limit));
  });
}

/** On a full disk the browser's database fails in words that change; its file system says what is the matter. */
async function reasonOf(error: unknown): Promise<unknown> {
  const probe = files.temporary('probe');
  try {
    await files.write(probe, new Uint8Array(1_000_000));
    await files.remove(probe);
    return error;
  } catch (reason) {
    return isDiskFull(reason) ? reason : error;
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
  const database = await resultOf(request);
  return { database, key: (await keptKey(database)) ?? (await makeKey(database)) };
}

async function keptKey(database: IDBDatabase): Promise<CryptoKey | undefined> {
  const kept: CryptoKey | Uint8Array | undefined = await get(database, 'keys', 'key');
  if (kept === undefined || kept instanceof CryptoKey) return kept;
  const bytes = await host.invoke(platform, 'unwrapKey', { wrapped: kept });
  if (bytes) return importKey(bytes);
  console.warn('The key store of this phone has never seen the key of the stored secrets');
  await change(database, 'keys', (keys) => keys.delete('key'));
  return undefined;
}

async function makeKey(database: IDBDatabase): Promise<CryptoKey> {
  const bytes = crypto.getRandomValues(new Uint8Array(32));
  const key = await importKey(bytes);
  // A desktop browser has no key store: it keeps the key itself, and only hides it from scripts.
  const kept = (await host.invoke(platform, 'wrapKey', { key: bytes })) ?? key;
  await change(database, 'keys', (keys) => keys.add(kept, 'key'));
  return key;
}

function importKey(bytes: Uint8Array): Promise<CryptoKey> {
  const extractable = false;
  return crypto.subtle.importKey('raw', new Uint8Array(bytes), 'AES-GCM', extractable, [
    'encrypt',
    'decrypt',
  ]);
}

async function readValue({ database, key }: Vault, name: string): Promise<string | undefined> {
  const sealed: Sealed | undefined = await get(database, 'values', name);
  return sealed && decrypt(key, name, sealed);
}

function get<T>(database: IDBDatabase, store: StoreName, name: string): Promise<T | undefined> {
  return resultOf(database.transaction(store).objectStore(store).get(name));
}

/** Resolves when the change has reached the disk, not only the system's buffers. */
function change(
  database: IDBDatabase,
  store: StoreName,
  apply: (store: IDBObjectStore) => void,
): Promise<void> {
  const transaction = database.transaction(store, 'readwrite', { durability: 'strict' });
  apply(transaction.objectStore(store));
  return new Promise((resolve, reject) => {
    transaction.oncomplete = () => resolve();
    transaction.onabort = () => reject(transaction.error);
  });
}

const resultOf = <Result>(request: IDBRequest<Result>) =>
  new Promise<Result>((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });

async function encrypt(key: CryptoKey, name: string, value: string): Promise<Sealed> {
  const iv = crypto.getRandomValues(new Uint8Array(12));
  const data = await crypto.subtle.encrypt(cipher(name, iv), key, new TextEncoder().encode(value));
  return { iv, data };
}

/** A value that the key doesn't open is lost for good, and counts as none: something new can take its place. */
async function decrypt(key: CryptoKey, name: string, { iv, data }: Sealed): Promise<string | undefined> {
  try {
    return new TextDecoder().decode(await crypto.subtle.decrypt(cipher(name, iv), key, data));
  } catch (error) {
    console.warn('A stored secret can no longer be read', name, error);
    return undefined;
  }
}

/** The value's name is sealed in with it, so that nobody can swap two stored values. */
function cipher(name: string, iv: Uint8Array<ArrayBuffer>): AesGcmParams {
  return { name: 'AES-GCM', iv, additionalData: new TextEncoder().encode(name) };
}
