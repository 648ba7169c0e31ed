import { provider } from '#runtime/providers/index.ts';

const budgetBytes = 64 * 1024 * 1024;

/** Small pictures that a chat has shown, so that it shows them at once again. What nobody saw for longest goes first. */
class ChatMediaMemoryCache {
  /** The least recently used first. */
  readonly #pictures = new Map<string, Uint8Array>();
  #totalBytes = 0;

  read(key: string): Uint8Array | undefined {
    const picture = this.#pictures.get(key);
    if (picture) {
      this.#pictures.delete(key);
      this.#pictures.set(key, picture);
    }
    return picture;
  }

  write(key: string, picture: Uint8Array) {
    this.#remove(key);
    if (picture.length > budgetBytes) return;
    this.#pictures.set(key, picture);
    this.#totalBytes += picture.length;
    for (const oldest of this.#pictures.keys()) {
      if (this.#totalBytes <= budgetBytes) return;
      this.#remove(oldest);
    }
  }

  /** The keys of its pictures begin with its id. */
  clearConversation(conversationId: string) {
    for (const key of [...this.#pictures.keys()]) {
      if (key.startsWith(`${conversationId}/`)) this.#remove(key);
    }
  }

  #remove(key: string) {
    this.#totalBytes -= this.#pictures.get(key)?.length ?? 0;
    this.#pictures.delete(key);
  }
}

export const chatMediaMemoryCacheProvider = provider(
  'chatMediaMemoryCache',
  () => new ChatMediaMemoryCache(),
  {
    keep: 'untilSignOut',
  },
);
