import { StateError } from '#core/errors/state-error.ts';
import { withTimeLimit } from '#core/errors/time-limit.ts';
import { host } from '#platform/host/index.ts';
import { adoptPicture, chooseFromAlbum } from './album.ts';
import { refusalOf } from './chat-video.ts';
import type { ChosenMedia } from './chosen-media.ts';

const channel = 'cn.kestrafe.customer/chat_album';

interface ChatAlbumCallbacks {
  /** The cover of what will come first, as far as it is known. */
  readonly onCover: (cover: Uint8Array) => void;
  /** A video is among the choice, and takes the phone a while. */
  readonly onVideoSelected: () => void;
  /** Why a video isn't among what is returned, as people read it. */
  readonly onRefused: (reason: string) => void;
}

let isOpen = false;

/** Lets a person pick pictures and videos to send. The phone shows covers before the files are there. */
export async function pickChatAlbum(callbacks: ChatAlbumCallbacks): Promise<readonly ChosenMedia[]> {
  if (isOpen) throw new StateError('相册已打开');
  isOpen = true;
  const covers = new Covers(callbacks);
  try {
    await covers.observe();
    const files = await chooseFromAlbum({ limit: Number.POSITIVE_INFINITY, videos: true });
    const chosen = files.map(
      (file, index): ChosenMedia => ({
        type: file.type.startsWith('video/') ? 'VIDEO' : 'IMAGE',
        file,
        cover: covers.of(index),
      }),
    );
    const refusals = await Promise.all(
      chosen.map(({ type, file }) => (type === 'VIDEO' ? refusalOf(file) : undefined)),
    );
    const refusal = refusals.find((reason) => reason !== undefined);
    if (refusal) callbacks.onRefused(refusal);
    return chosen.filter((_, index) => refusals[index] === undefined);
  } finally {
    covers.close();
    isOpen = false;
  }
}

export const adoptChatPicture = (picture: File) => adoptPicture(picture, { maximumSide: 2048, quality: 88 });

/** What the phone reports of one choice while it prepares the files. */
class Covers {
  readonly #requestId = crypto.randomUUID();
  readonly #covers = new Map<number, Uint8Array>();
  readonly #callbacks: ChatAlbumCallbacks;
  readonly #stopListening: readonly (() => void)[];
  #hasStarted = false;

  constructor(callbacks: ChatAlbumCallbacks) {
    this.#callbacks = callbacks;
    this.#stopListening = [
      host.handle(channel, 'thumbnail', (event) => this.#receive(event)),
      host.handle(channel, 'videoSelected', (event) => this.#receive(event)),
    ];
  }

  observe() {
    return this.#notifyHost('observe');
  }

  of(index: number) {
    return this.#covers.get(index);
  }

  close() {
    // Nobody waits for the answer: what was chosen is only safe once it is stored.
    void this.#notifyHost('finish');
    for (const stop of this.#stopListening) stop();
  }

  /** A phone that makes no covers picks all the same, and soon: browsers open the album only just after a tap. */
  async #notifyHost(method: 'observe' | 'finish') {
    const answer = host.invoke(channel, method, { requestId: this.#requestId });
    await withTimeLimit(1_000, answer).catch(() => undefined);
  }

  #receive({ requestId, index, bytes }: { requestId: string; index: number; bytes?: Uint8Array }) {
    if (requestId !== this.#requestId || !(Number.isInteger(index) && index >= 0)) return;
    if (!this.#hasStarted) this.#callbacks.onVideoSelected();
    this.#hasStarted = true;
    if (!bytes?.length) return;
    this.#covers.set(index, bytes);
    if (index === Math.min(...this.#covers.keys())) this.#callbacks.onCover(bytes);
  }
}
