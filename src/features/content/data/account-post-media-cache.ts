import type { PostMediaVariant } from '#api/social-content-models.ts';
import type { Files } from '#platform/files/index.ts';
import { KeyedFlight } from '#runtime/async/keyed-flight.ts';
import { base64UrlOf } from '#runtime/base64.ts';

const root = 'corvane-media/account-posts';

/**
 * The pictures of somebody's own posts, which only they may load before the review. They stay on the device up to a
 * limit; then the oldest go. Without room a picture is loaded again the next time.
 */
export class AccountPostMediaCache {
  readonly #files: Files;
  readonly #folder: string;
  readonly #mostBytes: number;
  /** Two views that want the same picture share its load. */
  readonly #loads = new KeyedFlight<string>();
  #isClosed = false;

  constructor(files: Files, accountId: string, mostBytes = 100 * 1024 * 1024) {
    this.#files = files;
    this.#folder = `${root}/${safeName(accountId)}`;
    this.#mostBytes = mostBytes;
  }

  load(
    mediaId: string,
    variant: PostMediaVariant,
    download: () => Promise<Uint8Array<ArrayBuffer>>,
  ): Promise<Blob> {
    const path = `${this.#folder}/${safeName(mediaId)}-${variant}.media`;
    return this.#loads.run(path, () => this.#load(path, download));
  }

  /** The account has signed out: what is still on its way here is dropped. */
  close(): void {
    this.#isClosed = true;
  }

  clear(): Promise<void> {
    return this.#files.remove(this.#folder);
  }

  async #load(path: string, download: () => Promise<Uint8Array<ArrayBuffer>>): Promise<Blob> {
    const kept = await this.#files.read(path).catch(() => undefined);
    if (kept) return kept;
    const picture = new Blob([await download()]);
    if (!this.#isClosed) await this.#keep(path, picture).catch(() => undefined);
    return picture;
  }

  async #keep(path: string, picture: Blob) {
    const kept = (await this.#files.list(this.#folder)).filter((entry) => entry.kind === 'file');
    let bytes = kept.reduce((sum, { size }) => sum + size, picture.size);
    for (const oldest of kept.sort((one, other) => one.lastModified - other.lastModified)) {
      if (bytes <= this.#mostBytes) break;
      bytes -= oldest.size;
      await this.#files.remove(oldest.path);
    }
    await this.#files.write(path, picture);
  }
}

/** Any id as a part of a path. */
const safeName = (id: string) => base64UrlOf(new TextEncoder().encode(id));
