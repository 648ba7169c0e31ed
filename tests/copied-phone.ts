/*
 * Takes what the app keeps in a browser, its private files and the IndexedDB database
 * 'secure-storage', and puts it into another page's browser. copyPhone turns the bytes into Base64
 * so that the result is plain text throughout, and restorePhone turns them back. Both leave the
 * app first and do their work inside the page, where that storage can be reached.
 */
import type { Page } from '@playwright/test';

/** Everything that the app has stored on a phone. Bytes are in Base64. */
interface CopiedPhone {
  readonly copiedAt: string;
  /** The secure storage's own, by name. */
  readonly keys: Readonly<Record<string, string>>;
  readonly values: Readonly<Record<string, { readonly iv: string; readonly data: string }>>;
  /** Databases among them, by path. */
  readonly files: Readonly<Record<string, string>>;
}

/** Closes the app: while it runs, nobody else can read its databases. */
async function closeApp(page: Page) {
  // An empty page of the same origin: it sees the same storage but runs none of the app. The page
  // stays there afterwards, so the caller has to open the app again.
  await page.route('/closed', (route) => route.fulfill({ contentType: 'text/html', body: '' }));
  await page.goto('/closed');
}

export async function copyPhone(page: Page): Promise<CopiedPhone> {
  await closeApp(page);
  return page.evaluate(async () => {
    // btoa takes a string with one character per byte. The bytes 72 and 105 become 'Hi' and then
    // 'SGk='.
    const base64Of = (bytes: ArrayBuffer | Uint8Array<ArrayBuffer>) =>
      btoa(Array.from(new Uint8Array(bytes), (byte) => String.fromCharCode(byte)).join(''));

    const files: Record<string, string> = {};
    // Goes down folder by folder; path is empty or ends in a slash. A folder without files leaves
    // no entry and isn't made again later.
    const copyFolder = async (folder: FileSystemDirectoryHandle, path: string) => {
      for await (const [name, entry] of folder.entries()) {
        if (entry instanceof FileSystemDirectoryHandle) await copyFolder(entry, `${path}${name}/`);
        if (!(entry instanceof FileSystemFileHandle)) continue;
        files[path + name] = base64Of(await (await entry.getFile()).arrayBuffer());
      }
    };
    await copyFolder(await navigator.storage.getDirectory(), '');

    const answerTo = <T>(request: IDBRequest<T>) =>
      new Promise<T>((resolve, reject) => {
        request.onsuccess = () => resolve(request.result);
        request.onerror = () => reject(request.error);
      });
    const database = await answerTo(indexedDB.open('secure-storage'));
    const copyStore = async <Value, Copy>(name: string, copy: (value: Value) => Copy) => {
      const store = database.transaction(name).objectStore(name);
      // Both requests are made before either is awaited, while the transaction is still active.
      // Both results come in the order of the keys, so the same index belongs together.
      const [keys, values] = await Promise.all([answerTo(store.getAllKeys()), answerTo(store.getAll())]);
      return Object.fromEntries(keys.map((key, index) => [String(key), copy(values[index])]));
    };
    return {
      copiedAt: new Date().toISOString(),
      keys: await copyStore('keys', base64Of),
      values: await copyStore(
        'values',
        ({ iv, data }: { iv: Uint8Array<ArrayBuffer>; data: ArrayBuffer }) => ({
          iv: base64Of(iv),
          data: base64Of(data),
        }),
      ),
      files,
    };
  });
}

export async function restorePhone(page: Page, phone: CopiedPhone): Promise<void> {
  await closeApp(page);
  await page.evaluate(async ({ keys, values, files }) => {
    const bytesOf = (base64: string) => Uint8Array.from(atob(base64), (letter) => letter.charCodeAt(0));

    for (const [path, content] of Object.entries(files)) {
      const folders = path.split('/');
      // 'a/b/c' gives the folders a and b and the name c. A file at the top has no folders, and
      // the loop below does nothing.
      const name = folders.pop() ?? '';
      let folder = await navigator.storage.getDirectory();
      for (const below of folders) folder = await folder.getDirectoryHandle(below, { create: true });
      const writer = await (await folder.getFileHandle(name, { create: true })).createWritable();
      await writer.write(bytesOf(content));
      // What was written reaches the file when the writer is closed.
      await writer.close();
    }

    await new Promise<void>((resolve) => {
      const opening = indexedDB.open('secure-storage', 1);
      // Runs when the database doesn't exist yet, which is where the stores are made and filled.
      // One that already has version 1 would keep its content, so a new phone is needed.
      opening.onupgradeneeded = () => {
        const storeOf = (name: string) => opening.result.createObjectStore(name);
        const [keyStore, valueStore] = [storeOf('keys'), storeOf('values')];
        for (const [name, key] of Object.entries(keys)) keyStore.put(bytesOf(key), name);
        // The iv stays a Uint8Array and data becomes an ArrayBuffer, the same types that copyPhone
        // reads.
        for (const [name, { iv, data }] of Object.entries(values))
          valueStore.put({ iv: bytesOf(iv), data: bytesOf(data).buffer }, name);
      };
      // Comes after the upgrade has been completed, so the entries are stored by then. Closing
      // keeps this connection from blocking a later upgrade.
      opening.onsuccess = () => {
        opening.result.close();
        resolve();
      };
    });
  }, phone);
}
