import type { ChosenMedia, MediaTools } from '#core/media/chosen-media.ts';
import { type Files, memoryFiles } from '#platform/files/index.ts';
import type { PhoneLife } from './phone-life.ts';

const mediaTypes = ['IMAGE', 'VIDEO', 'AUDIO'] as const;

/** In random chats the client message id says what a message is, and so do its files. */
export const typeOf = (id: string) => mediaTypes.find((type) => id.endsWith(type)) ?? 'TEXT';

/** What the other side must get of it. If the app was killed over it, a picture may be made smaller again. */
export const hasRightFiles = (id: string, contents: readonly string[]) =>
  contents.join().replace(/(smaller )+/, 'smaller ') ===
  { TEXT: '', IMAGE: `smaller ${id}`, VIDEO: `${id},cover of ${id}`, AUDIO: id }[typeOf(id)];

/** The files of a phone on which people choose pictures and videos, and record voices. */
export class PhoneFiles {
  /** As they are, without any delay. */
  readonly stored = memoryFiles();
  readonly #whole = new Set<string>();

  /** What was chosen is lost if the app is killed before it has a copy. It isn't if only the session ends. */
  isWhole = (id: string) => typeOf(id) === 'TEXT' || this.#whole.has(id);

  choose(clientMessageId: string): ChosenMedia & { readonly clientMessageId: string } {
    const type = typeOf(clientMessageId) as ChosenMedia['type'];
    const file = new File([clientMessageId], `${clientMessageId}.${type}`);
    if (type !== 'AUDIO') return { clientMessageId, type, file };
    const path = `recorded/${clientMessageId}`;
    void this.stored.write(path, file);
    return { clientMessageId, type, file, path, durationSeconds: 2 };
  }

  /** As one life of the app uses them. */
  during(life: PhoneLife): Files {
    const { write, move } = this.stored;
    return life.files({
      ...this.stored,
      write: async (path, content, signal) => {
        await write(path, content, signal);
        if (content instanceof File) this.#whole.add(content.name.replace(/\.\w+$/, ''));
      },
      move: async (from, to) => {
        await move(from, to);
        this.#whole.add(from.replace('recorded/', ''));
      },
    });
  }
}

/** Makes of a file what its name tells. */
export function mediaTools(files: Files): MediaTools {
  const make = async (what: string, file: File) => {
    const path = files.temporary('jpg');
    await files.write(path, new Blob([what, ' ', file]));
    return path;
  };
  return {
    adoptPicture: async (picture) => ({ path: await make('smaller', picture) }),
    describeVideo: async ({ file }) => ({
      durationSeconds: 3,
      thumbnailPath: await make('cover of', file),
    }),
  };
}
