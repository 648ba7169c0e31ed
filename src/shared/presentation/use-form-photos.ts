import { useState } from 'react';
import type { PickedMedia, PictureLimits } from '#core/media/album.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders } from '#runtime/providers/index.ts';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { moved } from '#shared/ui/sorting/moved.ts';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { pickImages } from './routes.ts';

interface FormPhotosOptions extends PictureLimits {
  /** How many photos the form takes. */
  readonly maximum: number;
  /** What it begins with. */
  readonly initial?: readonly PickedMedia[];
  /** What people read who pick more than that. */
  readonly overflowText?: string;
  readonly cameraPurpose?: string;
  readonly showFailure?: (error: unknown) => void;
}

/**
 * The photos of a form, taken or picked one after the other, and none of them twice. Their files stay until the next start
 * or sign-out, so whoever leaves the page while it is sent sends all of them.
 *
 * ```tsx
 * const photos = useFormPhotos({ maximum: 3, maximumSide: 1600, quality: 78, cameraPurpose: '用于拍摄凭证。' });
 * <CorvaneUploadGrid images={photos.files} onAdd={photos.take} onRemove={photos.remove} … />
 * ```
 */
export function useFormPhotos({
  maximum,
  initial = [],
  overflowText,
  showFailure,
  ...limits
}: FormPhotosOptions) {
  const route = useRoute();
  const providers = useProviders();
  const [photos, setPhotos] = useState(initial);

  const picking = useAction(async (source: 'album' | 'camera') => {
    if (photos.length >= maximum) return;
    await pickImages(providers, route, source, {
      ...limits,
      limit: maximum - photos.length,
      onOverflow: () => overflowText && CorvaneToast.show(overflowText),
      except: photos.map(({ origin }) => origin),
      onPicked: (photo) => setPhotos((current) => withoutRepeats([...current, photo]).slice(0, maximum)),
    });
  }, showFailure);
  /** The last ones are made ready first. */
  const from = (source: 'album' | 'camera') => (picking.isBusy ? undefined : () => void picking.run(source));
  return {
    files: photos.map(({ file }) => file),
    paths: photos.map(({ path }) => path),
    /** More may come, so the form mustn't be sent yet. */
    isPicking: picking.isBusy,
    take: from('camera'),
    pick: from('album'),
    remove: (index: number) => setPhotos((current) => current.filter((_, place) => place !== index)),
    move: (from: number, to: number) => setPhotos((current) => moved(current, from, to)),
  };
}

const identityOf = ({ origin, path }: PickedMedia) => origin ?? path;

const withoutRepeats = (photos: readonly PickedMedia[]) =>
  photos.filter(
    (photo, place) => photos.findIndex((other) => identityOf(other) === identityOf(photo)) === place,
  );
