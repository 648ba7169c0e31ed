import { apiBaseUrlProvider } from '#core/config/app-config.ts';
import { whileSignedIn } from '#core/session/while-signed-in.ts';
import { textDigest } from '#core/text-digest.ts';
import { type Files, files } from '#platform/files/index.ts';
import { SerialQueue } from '#runtime/async/serial-queue.ts';

/** A photo of a paper that was taken and hasn't arrived at the backend yet. */
export interface KeptPaper {
  readonly path: string;
  readonly file: File;
  /** It took the place of one that may have arrived all the same. */
  readonly isRetaken?: boolean;
}

export const papersFolder = async (apiBaseUrl: string, accountId: string) =>
  `certification-papers/${await textDigest(`${apiBaseUrl}/${accountId}`)}`;

/** The type of the paper, and whether the photo took the place of another one. */
const paperName = /^(.*?)(\.retaken)?\.\w+$/;

/**
 * The photos of one account's papers stay on the device until they are uploaded: a folder for each account, a file for
 * each paper, by the code of its type.
 */
export class PaperStore {
  readonly #files: Files;
  readonly #folder: Promise<string>;
  readonly #operations = new SerialQueue();

  constructor(files: Files, apiBaseUrl: string, accountId: string) {
    this.#files = files;
    this.#folder = papersFolder(apiBaseUrl, accountId);
  }

  readAll(): Promise<ReadonlyMap<string, KeptPaper>> {
    return this.#operations.run(async () => {
      const papers = new Map<string, KeptPaper>();
      for (const { path, typeCode, isRetaken } of await this.#list()) {
        const file = await this.#files.read(path);
        if (file) papers.set(typeCode, { path, file, isRetaken });
      }
      return papers;
    });
  }

  /** Takes the file over, in place of an earlier one for the same type. */
  save(typeCode: string, path: string): Promise<void> {
    return this.#operations.run(async () => {
      const mark = (await this.#removeAll(typeCode)) ? '.retaken' : '';
      const name = `${encodeURIComponent(typeCode)}${mark}.${path.split('.').pop()}`;
      await this.#files.move(path, `${await this.#folder}/${name}`);
    });
  }

  remove(typeCode: string): Promise<void> {
    return this.#operations.run(async () => void (await this.#removeAll(typeCode)));
  }

  /** After that the folder may go. */
  close(): Promise<void> {
    return this.#operations.close();
  }

  async #list() {
    const entries = await this.#files.list(await this.#folder);
    return entries.map(({ path, name }) => {
      const [, typeCode = '', mark] = paperName.exec(name) ?? [];
      return { path, typeCode: decodeURIComponent(typeCode), isRetaken: mark !== undefined };
    });
  }

  /** Answers whether there was one. */
  async #removeAll(typeCode: string) {
    const papers = (await this.#list()).filter((paper) => paper.typeCode === typeCode);
    for (const { path } of papers) await this.#files.remove(path);
    return papers.length > 0;
  }
}

export const paperStoreProvider = whileSignedIn(
  'paperStore',
  (accountId, ref) => new PaperStore(files, ref.read(apiBaseUrlProvider), accountId),
);
