/*
 * Shows a worker's photos as a list that can be sorted, swiped to delete and added to. The page
 * component owns the upload and hands it to the list, so the floating button and the progress in
 * the header follow the same run. Uploading, sorting and deleting go through functions of the
 * application layer, and both the page and the list watch `galleryChanges()` to hold back further
 * input while a change is pending. Position carries meaning: the first photo is the main one.
 */
import { clsx } from 'clsx';
import { useState } from 'react';
import type { WorkerGalleryImageModel, WorkerGalleryModel } from '#api/worker-profile-models.ts';
import { StateError } from '#core/errors/state-error.ts';
import { lookupTable } from '#runtime/lookup-table.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { usePending, useProviders, useValue } from '#runtime/providers/index.ts';
import { pickImages } from '#shared/presentation/routes.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneFloatingActionButton } from '#shared/ui/buttons/corvane-floating-action-button.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { showCorvaneConfirmDialog } from '#shared/ui/dialogs/show-corvane-confirm-dialog.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { CorvaneCachedImage } from '#shared/ui/images/corvane-cached-image.tsx';
import { CorvaneImage } from '#shared/ui/images/corvane-image.tsx';
import { CorvaneSortable, CorvaneSortableItem } from '#shared/ui/sorting/corvane-sortable.tsx';
import { moved } from '#shared/ui/sorting/moved.ts';
import { CorvaneCircularProgress } from '#shared/ui/states/corvane-circular-progress.tsx';
import { CorvaneEmpty } from '#shared/ui/states/corvane-empty.tsx';
import { Loaded } from '#shared/ui/states/loaded.tsx';
import { CorvaneSwipeActionCell } from '#shared/ui/swipe/corvane-swipe-action-cell.tsx';
import { CorvaneSwipeActionGroup } from '#shared/ui/swipe/corvane-swipe-action-group.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { failureToast } from '#shared/ui/toast/failure-toast.ts';
import {
  deleteGalleryImage,
  galleryChanges,
  remainingGallerySlots,
  reorderGallery,
  uploadGalleryImages,
  workerGalleryImageProvider,
  workerGalleryProvider,
} from '../application/worker-gallery.ts';
import styles from './worker-gallery-page.module.css';

/**
 * Limits one pick, whatever room the gallery has left: with 9 free slots the picker gets a limit
 * of 6, with 2 free slots a limit of 2.
 */
const mostAtOnce = 6;
const showFailure = failureToast();

/** The photos that a technician shows to customers, the main one first. */
export function WorkerGalleryPage() {
  const gallery = useValue(workerGalleryProvider).value;
  // Called here and not in `Gallery`, because the button needs `run` and the header needs
  // `progress` of the same upload.
  const upload = useUpload();
  // Also by a visit to this page that was left meanwhile.
  const isChanging = useValue(galleryChanges()) !== undefined;
  // Undefined until the gallery is there, and then there is no button either. At 0 the button
  // stays, without an action, and its label names the maximum.
  const slots = gallery && remainingGallerySlots(gallery);
  return (
    <CorvanePage
      appBar={<CorvaneAppBar title="生活照" />}
      className={styles.page}
      floating={
        gallery && (
          <CorvaneFloatingActionButton
            semanticLabel={slots ? '上传照片' : `最多上传 ${gallery.maximumImages} 张`}
            loading={upload.isRunning || isChanging}
            onPressed={slots ? () => void upload.run(Math.min(slots, mostAtOnce)) : undefined}
            testId="uploadGalleryButton"
          />
        )
      }
    >
      <Loaded from={workerGalleryProvider} failure="照片加载失败">
        {(gallery) => <Gallery gallery={gallery} upload={upload} />}
      </Loaded>
    </CorvanePage>
  );
}

/**
 * Exists just while pictures are being uploaded. The header shows the picture in work, not the
 * finished ones: `done` 2 of `total` 5 reads 3/5.
 */
interface UploadProgress {
  readonly done: number;
  readonly total: number;
}

function useUpload() {
  const providers = useProviders();
  const route = useRoute();
  const [progress, setProgress] = useState<UploadProgress>();
  const { run, isRunning } = useAction(async (limit: number) => {
    const pictures = await pickImages(providers, route, 'album', {
      maximumSide: 2400,
      quality: 95,
      limit,
      // A selection above the limit is refused with a message instead of being cut to the first
      // `limit` pictures.
      onOverflow() {
        throw new StateError(`本次最多选择 ${limit} 张照片，请重新选择`);
      },
    });
    // Nothing was picked, so the action ends without a message. Going on would report 0 submitted
    // photos.
    if (pictures.length === 0) return;
    const total = pictures.length;
    // `goesOn` lets the upload ask whether this page is still open. The progress is cleared on
    // success and on failure alike, otherwise the header would keep showing an upload that has
    // ended.
    await uploadGalleryImages(
      providers,
      pictures.map(({ path }) => path),
      { onProgress: (done) => setProgress({ done, total }), goesOn: () => route.isOpen() },
    ).finally(() => setProgress(undefined));
    return { success: `${total} 张照片已提交审核` };
  }, showFailure);
  return { run, isRunning, progress };
}

interface GalleryProps {
  gallery: WorkerGalleryModel;
  upload: ReturnType<typeof useUpload>;
}

function Gallery({ gallery, upload: { isRunning, progress } }: GalleryProps) {
  const providers = useProviders();
  // `isRunning` also covers the time in the picker, before any picture is handed to the upload.
  // While busy, the rows can be neither dragged nor deleted.
  const isBusy = useValue(galleryChanges()) !== undefined || isRunning;
  // The rows and `ids` come from this one list, so the positions that `onMoved` reports fit `ids`.
  // Taking one of them from `gallery` directly could mix two orders.
  const { items, maximumImages } = usePending(galleryChanges(), gallery);
  const ids = items.map(({ id }) => id);
  // Takes the complete list of ids in its new order, not the single move.
  const reorder = useAction((ids: readonly string[]) => reorderGallery(providers, ids), showFailure);
  return (
    <>
      <header className={styles.header}>
        <CorvaneIcon icon="info" />
        <div>
          <CorvaneText as="h2" variant="itemTitle">
            {progress
              ? `正在上传 ${progress.done + 1}/${progress.total} 张`
              : `最多 ${maximumImages} 张，保留原图比例`}
          </CorvaneText>
          <CorvaneText as="p" variant="secondary">
            照片审核通过后，将展示在你的技师详情页，方便用户了解你。
          </CorvaneText>
        </div>
      </header>
      {items.length === 0 && <CorvaneEmpty type="files" title="暂无照片" />}
      <CorvaneSwipeActionGroup>
        <CorvaneSortable
          ids={ids}
          onMoved={(from, to) => void reorder.run(moved(ids, from, to))}
          layout="list"
        >
          {items.map((photo, index) => (
            <PhotoRow key={photo.id} photo={photo} index={index} enabled={!isBusy} />
          ))}
        </CorvaneSortable>
      </CorvaneSwipeActionGroup>
    </>
  );
}

/**
 * A status without an entry here is shown as the raw text that came with the photo.
 */
const statuses = lookupTable({
  PENDING: '审核中',
  APPROVED: '已展示',
  REJECTED: '未通过',
});

interface PhotoRowProps {
  photo: WorkerGalleryImageModel;
  index: number;
  enabled: boolean;
}

function PhotoRow({ photo, index, enabled }: PhotoRowProps) {
  const { id, status, rejectionReason } = photo;
  // Follows the position, not the photo: index 0 is the main picture and index 1 reads 第 2 张, so
  // sorting renames the rows.
  const name = index === 0 ? '主图' : `第 ${index + 1} 张`;
  const providers = useProviders();
  const route = useRoute();
  const remove = useAction(async () => {
    const confirmed = await showCorvaneConfirmDialog(route, '删除', '删除照片？', {
      message: '删除后，用户端将不再展示这张照片。',
      destructive: true,
    });
    // Declining ends the action with neither a deletion nor a success message.
    if (!confirmed) return;
    await deleteGalleryImage(providers, id);
    return { success: '照片已删除' };
  }, showFailure);
  return (
    <CorvaneSortableItem id={id} enabled={enabled}>
      {(handle, isDragged) => (
        <CorvaneSwipeActionCell
          cellId={id}
          actionLabel="删除"
          semanticLabel={`删除${name}`}
          actionIcon="delete"
          onAction={enabled ? () => void remove.run() : undefined}
          margin="0 0 8px"
          testId={`galleryPhoto_${id}`}
        >
          <div className={clsx(styles.row, isDragged && styles.dragged)}>
            <div className={styles.thumbnail}>
              <Thumbnail photo={photo} />
            </div>
            <div className={styles.texts}>
              <CorvaneText as="h3" variant="itemTitle">
                {name}
              </CorvaneText>
              <CorvaneText variant="secondary" maxLines={2} color={rejectionReason ? 'error' : undefined}>
                {[statuses[status] ?? status, rejectionReason].filter(Boolean).join(' · ')}
              </CorvaneText>
            </div>
            <button
              {...handle}
              type="button"
              className={styles.handle}
              aria-label="拖动排序"
              disabled={!enabled}
            >
              <CorvaneIcon icon="menu" />
            </button>
          </div>
        </CorvaneSwipeActionCell>
      )}
    </CorvaneSortableItem>
  );
}

/**
 * A photo with an address is cached under its id, so the cache key stays the same if the address
 * changes. One without an address is loaded as bytes by its id.
 */
const Thumbnail = ({ photo: { id, imageUrl } }: { photo: WorkerGalleryImageModel }) =>
  imageUrl ? (
    <CorvaneCachedImage url={imageUrl} cacheKey={`worker-gallery:${id}`} fallbackIcon="image" />
  ) : (
    <OwnPhoto id={id} />
  );

const OwnPhoto = ({ id }: { id: string }) =>
  useValue(workerGalleryImageProvider(id)).match({
    value: (bytes) => <CorvaneImage image={bytes} />,
    // A photo that fails to load leaves an icon in its own row; the rest of the list is
    // unaffected.
    error: () => <CorvaneIcon icon="image" />,
    loading: () => <CorvaneCircularProgress size={20} strokeWidth={2} />,
  });
