import { apiBaseUrlProvider } from '#core/config/app-config.ts';
import { ReadableError } from '#core/errors/readable-error.ts';
import { whileSignedIn } from '#core/session/while-signed-in.ts';
import { textDigest } from '#core/text-digest.ts';
import { type Files, files } from '#platform/files/index.ts';
import { SerialQueue } from '#runtime/async/serial-queue.ts';

/** A recorded video that is still to be accepted. */
export interface CommitmentRecording {
  readonly path: string;
  readonly durationSeconds: number;
  /** Names it in the diagnostics. */
  readonly attemptId?: string | undefined;
  readonly fileSizeBytes?: number | undefined;
}

/** Number, length in seconds, attempt, and the digest of what the platform asked for. */
const draftName = /^(\d+)_(\d+)_(\w{8}-\w{4}-\w{4}-\w{4}-\w{12})_([a-f0-9]{64})\.\w+$/;
const uuid = /^[a-f0-9]{8}-[a-f0-9]{4}-[0-8][a-f0-9]{3}-[89ab][a-f0-9]{3}-[a-f0-9]{12}$/i;

/** The same account at another backend has another folder. */
export const commitmentDraftsFolder = async (apiBaseUrl: string, accountId: string) =>
  `commitment-drafts/${await textDigest(`${apiBaseUrl}/${accountId}`)}`;

/**
 * Keeps one account's last recorded video until the backend has accepted it. Its name says all that an upload needs, and
 * a file gets it by being moved, so that a half-written one never counts. One operation runs at a time.
 * A `request` is all that the platform asked for when it was recorded.
 */
export class CommitmentVideoDraftStore {
  readonly #files: Files;
  readonly #folder: Promise<string>;
  readonly #operations = new SerialQueue();

  constructor(files: Files, apiBaseUrl: string, accountId: string) {
    this.#files = files;
    this.#folder = commitmentDraftsFolder(apiBaseUrl, accountId);
  }

  /** Takes the file over; older drafts go. */
  save(video: CommitmentRecording, request: string): Promise<CommitmentRecording> {
    return this.#operations.run(async () => {
      const older = await this.#drafts();
      const fileSizeBytes = await this.#files.size(video.path);
      if (!fileSizeBytes) throw new ReadableError('视频文件为空');
      const number = String(Number(older[0]?.number ?? 0) + 1).padStart(12, '0');
      const attemptId = uuid.test(video.attemptId ?? '') ? video.attemptId : crypto.randomUUID();
      const name = [number, video.durationSeconds, attemptId, await textDigest(request)].join('_');
      const path = `${await this.#folder}/${name}.${video.path.split('.').pop()}`;
      await this.#files.move(video.path, path);
      await this.#removeAll(older);
      return { path, durationSeconds: video.durationSeconds, attemptId, fileSizeBytes };
    });
  }

  /** The newest draft, and whether it answers this very request. */
  read(request: string) {
    return this.#operations.run(async () => {
      const [newest] = await this.#drafts();
      if (!newest) return undefined;
      const { requestDigest, number, ...recording } = newest;
      return { recording, isCurrent: requestDigest === (await textDigest(request)) };
    });
  }

  /** This one and all that are older. */
  remove(path: string): Promise<void> {
    return this.#operations.run(async () => {
      const drafts = await this.#drafts();
      const index = drafts.findIndex((draft) => draft.path === path);
      if (index >= 0) await this.#removeAll(drafts.slice(index));
    });
  }

  /** After that the folder may go. */
  close(): Promise<void> {
    return this.#operations.close();
  }

  /** The newest first. */
  async #drafts() {
    const entries = await this.#files.list(await this.#folder);
    return entries
      .flatMap((entry) => {
        const [, number = '', seconds, attemptId, requestDigest] = draftName.exec(entry.name) ?? [];
        if (entry.kind !== 'file' || !seconds) return [];
        const { path, size: fileSizeBytes } = entry;
        return [{ path, durationSeconds: Number(seconds), attemptId, fileSizeBytes, requestDigest, number }];
      })
      .reverse();
  }

  async #removeAll(drafts: readonly { readonly path: string }[]) {
    for (const { path } of drafts) await this.#files.remove(path);
  }
}

export const commitmentVideoDraftStoreProvider = whileSignedIn(
  'commitmentVideoDraftStore',
  (accountId, ref) => new CommitmentVideoDraftStore(files, ref.read(apiBaseUrlProvider), accountId),
);
