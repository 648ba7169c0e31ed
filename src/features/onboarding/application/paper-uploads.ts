import { ApiException } from '#api/client/errors.ts';
import type { PickedMedia } from '#core/media/album.ts';
import { workerProfileChanges, workerProfileProvider } from '#features/profile/providers.ts';
import { AsyncNotifier, AsyncValue, LaneTaken, notifier } from '#runtime/providers/index.ts';
import { type KeptPaper, paperStoreProvider } from '../data/paper-store.ts';
import { uploadCertificationDocument } from './application-changes.ts';

/**
 * Photos of papers on their way to the backend, by the codes of their types. One that doesn't arrive stays on the
 * device, also when the app is killed, and goes up later.
 */
export class PaperUploads extends AsyncNotifier<ReadonlyMap<string, KeptPaper>> {
  override async build(): Promise<ReadonlyMap<string, KeptPaper>> {
    return (await this.ref.read(paperStoreProvider)?.readAll()) ?? new Map();
  }

  /** Keeps the photo first, then uploads it. */
  async add(typeCode: string, photo: PickedMedia): Promise<void> {
    const { ref } = this;
    const release = ref.hold();
    try {
      const kept = await this.#keep(typeCode, photo);
      this.#show(new Map([...(this.state.value ?? []), [typeCode, kept]]));
      await this.send(typeCode);
    } finally {
      release();
    }
  }

  async send(typeCode: string): Promise<void> {
    const { ref } = this;
    const paper = this.state.value?.get(typeCode);
    if (!paper) return;
    const release = ref.hold();
    try {
      await uploadCertificationDocument(ref, { typeCode, path: paper.path });
      await this.#forget(typeCode, paper);
    } catch (error) {
      // Another try with the same photo would be refused, too.
      if (isPhotoRefused(error)) await this.#forget(typeCode, paper);
      throw error;
    } finally {
      release();
    }
  }

  /** Tries those again that are still here, until one can't be sent. Fails if the backend doesn't want a photo. */
  async sendWaiting(): Promise<void> {
    const { ref } = this;
    const waiting = await ref.outcome(paperUploadsProvider).catch(() => undefined);
    if (!waiting?.size || !(await ref.notifier(workerProfileProvider).refreshQuietly())) return;
    while (ref.alive) {
      // They follow whatever is going up at the moment.
      await this.#nothingElseRuns();
      const [next] = this.state.value ?? [];
      if (!next) return;
      const [typeCode, paper] = next;
      try {
        // It had arrived after all, or another phone has sent a newer one.
        if (this.#isUploaded(typeCode) && !paper.isRetaken) await this.#forget(typeCode, paper);
        else await this.send(typeCode);
      } catch (error) {
        if (isPhotoRefused(error)) throw error;
        // Something else was faster.
        if (!(error instanceof LaneTaken)) return;
      }
    }
  }

  async #nothingElseRuns() {
    let stop = () => {};
    await new Promise<void>((resolve) => {
      stop = this.ref.listen(workerProfileChanges(), (underWay) => underWay || resolve(), true);
    });
    stop();
  }

  #isUploaded(typeCode: string) {
    const { certification } = this.ref.read(workerProfileProvider).value?.onboarding ?? {};
    return certification?.documents.some(({ documentType }) => documentType === typeCode);
  }

  async #keep(typeCode: string, photo: PickedMedia): Promise<KeptPaper> {
    const store = this.ref.read(paperStoreProvider);
    try {
      await store?.save(typeCode, photo.path);
      return (await store?.readAll())?.get(typeCode) ?? photo;
    } catch (error) {
      console.warn('The photo is kept only until the app ends', error);
      return photo;
    }
  }

  async #forget(typeCode: string, paper: KeptPaper) {
    const others = new Map(this.state.value);
    // A newer photo may have come meanwhile.
    if (others.get(typeCode) !== paper) return;
    others.delete(typeCode);
    this.#show(others);
    await this.ref
      .read(paperStoreProvider)
      ?.remove(typeCode)
      .catch(() => undefined);
  }

  #show(papers: ReadonlyMap<string, KeptPaper>) {
    if (this.ref.alive) this.state = AsyncValue.of(papers);
  }
}

const isPhotoRefused = (error: unknown) =>
  error instanceof ApiException && [400, 413, 415, 422].includes(error.statusCode);

export const paperUploadsProvider = notifier('paperUploads', () => new PaperUploads());
