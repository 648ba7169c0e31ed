import { provider } from '#runtime/providers/index.ts';

/** Names one picture of a chat: a message's own, or the small one that stands for it. */
export interface ChatMediaKey {
  readonly accountId: string;
  readonly conversationId: string;
  /** The client message id of what was sent from here, so that a picture stays while its message gets an id. */
  readonly identity: string;
  readonly variant: 'thumbnail' | 'content';
}

const budgetBytes = 64 * 1024 * 1024;

/** Pictures that a chat has shown, so that it shows them at once again. What nobody looked at for longest goes first. */
export class ChatMediaMemoryCache {
  /** The least recently used first. */
  readonly #entries = new Map<string, { readonly key: ChatMediaKey; readonly bytes: Uint8Array }>();
  #totalBytes = 0;

  read(key: ChatMediaKey): Uint8Array | undefined {
    const name = nameOf(key);
    const entry = this.#entries.get(name);
    if (!entry) return undefined;
    this.#entries.delete(name);
    this.#entries.set(name, entry);
    return entry.bytes;
  }

  write(key: ChatMediaKey, bytes: Uint8Array) {
    const name = nameOf(key);
    this.#remove(name);
    if (bytes.length > budgetBytes) return;
    this.#entries.set(name, { key, bytes });
    this.#totalBytes += bytes.length;
    for (const oldest of this.#entries.keys()) {
      if (this.#totalBytes <= budgetBytes) return;
      this.#remove(oldest);
    }
  }

  clearConversation(accountId: string, conversationId: string) {
    this.#clear((key) => key.accountId === accountId && key.conversationId === conversationId);
  }

  clearAccount(accountId: string) {
    this.#clear((key) => key.accountId === accountId);
  }

  #clear(isMeant: (key: ChatMediaKey) => boolean) {
    for (const [name, { key }] of this.#entries) if (isMeant(key)) this.#remove(name);
  }

  #remove(name: string) {
    this.#totalBytes -= this.#entries.get(name)?.bytes.length ?? 0;
    this.#entries.delete(name);
  }
}

const nameOf = ({ accountId, conversationId, identity, variant }: ChatMediaKey) =>
  JSON.stringify([accountId, conversationId, identity, variant]);

export const chatMediaMemoryCacheProvider = provider(
  'chatMediaMemoryCache',
  () => new ChatMediaMemoryCache(),
  { keep: true },
);
