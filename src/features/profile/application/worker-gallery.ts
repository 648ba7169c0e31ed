import { workerProfileRepositoryProvider } from '#api/endpoints.ts';
import type { WorkerGalleryModel } from '#api/worker-profile-models.ts';
import { errorText } from '#core/errors/error-text.ts';
import { StateError } from '#core/errors/state-error.ts';
import { asyncProvider, command, family, lane, type Providers } from '#runtime/providers/index.ts';

/** The photos that a technician shows to customers. */
export const workerGalleryProvider = asyncProvider('workerGallery', (ref) =>
  ref.watch(workerProfileRepositoryProvider).getGallery(),
);

/** A photo that has no address yet, because only its owner may see it. */
export const workerGalleryImageProvider = family((id: string) =>
  asyncProvider('workerGalleryImage', (ref) =>
    ref.watch(workerProfileRepositoryProvider).downloadGalleryImage(id),
  ),
);

/** How many more photos there is room for. Rejected ones take none. */
export function remainingGallerySlots({ maximumImages, items }: WorkerGalleryModel): number {
  const taken = items.filter(({ status }) => status === 'PENDING' || status === 'APPROVED').length;
  return Math.min(Math.max(maximumImages - taken, 0), maximumImages);
}

/** Whatever changes the gallery, one after another. */
export const galleryChanges = lane<WorkerGalleryModel>('galleryChanges');

interface Upload {
  readonly path: string;
  /** The photos from before, to tell the new one by. */
  readonly knownIds: readonly string[];
}

/** Adds a photo, which waits for its review. */
export const uploadGalleryImage = command('uploadGalleryImage', {
  lane: galleryChanges,
  send: (ref, { path }: Upload) => ref.read(workerProfileRepositoryProvider).uploadGalleryImage(path),
  async find(ref, { knownIds }) {
    const { items } = await ref.read(workerProfileRepositoryProvider).getGallery();
    return items.find(({ id }) => !knownIds.includes(id));
  },
  tellsElsewhere: false,
  renew: (ref) => ref.renew(workerGalleryProvider),
});

export const deleteGalleryImage = command('deleteGalleryImage', {
  lane: galleryChanges,
  send: (ref, id: string) => ref.read(workerProfileRepositoryProvider).deleteGalleryImage(id),
  async find(ref, id) {
    const { items } = await ref.read(workerProfileRepositoryProvider).getGallery();
    return !items.some((item) => item.id === id);
  },
  tellsElsewhere: '照片可能未删除，请返回查看',
  renew: (ref) => ref.renew(workerGalleryProvider),
});

/** Takes the ids of all photos in their new order, which shows at once. */
export const reorderGallery = command('reorderGallery', {
  lane: galleryChanges,
  send: (ref, ids: readonly string[]) => ref.read(workerProfileRepositoryProvider).reorderGallery(ids),
  find: 'again',
  tellsElsewhere: false,
  renew: (ref) => ref.renew(workerGalleryProvider),
  pending: (gallery, ids) => ({ ...gallery, items: inOrder(gallery.items, ids) }),
});

/** As they are while the two don't name the same photos. */
function inOrder<Item extends { readonly id: string }>(items: readonly Item[], ids: readonly string[]) {
  const sorted = ids.flatMap((id) => items.find((item) => item.id === id) ?? []);
  return sorted.length === items.length ? sorted : items;
}

interface UploadOptions {
  /** Called with how many have arrived. */
  readonly onProgress: (done: number) => void;
  /** Asked before each photo: whoever has left the page wants no more of them sent. */
  readonly goesOn: () => boolean;
}

/** Sends photos one after another. Those that have arrived stay when a later one fails. */
export async function uploadGalleryImages(
  providers: Providers,
  paths: readonly string[],
  { onProgress, goesOn }: UploadOptions,
): Promise<void> {
  const { items } = await providers.outcome(workerGalleryProvider);
  const knownIds = items.map(({ id }) => id);
  for (const [done, path] of paths.entries()) {
    if (!goesOn()) return;
    onProgress(done);
    try {
      knownIds.push((await uploadGalleryImage(providers, { path, knownIds: [...knownIds] })).id);
    } catch (error) {
      if (done === 0) throw error;
      throw new StateError(`已提交 ${done} 张，剩余 ${paths.length - done} 张未完成。${errorText(error)}`);
    }
  }
}
