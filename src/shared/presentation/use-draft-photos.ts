import type { PickedMedia, PictureLimits } from '#core/media/album.ts';
import { appPermissionsProvider } from '#core/permissions/app-permissions.ts';
import { useNavigator } from '#runtime/navigation/index.ts';
import { useProviders } from '#runtime/providers/index.ts';
import { draftsProvider } from '#shared/application/drafts.ts';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { moved } from '#shared/ui/sorting/moved.ts';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { mayOpenCamera, pickImages } from './routes.ts';

interface WithPhotos {
  readonly photos: readonly PickedMedia[];
}

/** The form as `useDraft` returns it. */
interface FormWithPhotos {
  readonly draft: { readonly id: string };
  readonly content: WithPhotos;
  change(part: (content: WithPhotos) => WithPhotos): void;
}

interface DraftPhotosOptions extends PictureLimits {
  /** How many photos the form takes. */
  readonly maximum: number;
  /** What people read who pick more than that. */
  readonly overflowText?: string;
  readonly showFailure?: (error: unknown) => void;
}

/**
 * The photos in a draft, taken or picked one after the other, and none of them twice.
 *
 * ```tsx
 * const arrival = useDraft(draft, () => route.close(true));
 * const photos = useDraftPhotos(arrival, { maximum: 3, maximumSide: 1600, quality: 78 });
 * <CorvaneUploadGrid images={photos.files} onAdd={() => photos.take('用于拍摄凭证。')} onRemove={photos.remove} … />
 * ```
 */
export function useDraftPhotos(
  form: FormWithPhotos,
  { maximum, overflowText, showFailure, ...limits }: DraftPhotosOptions,
) {
  const navigator = useNavigator();
  const providers = useProviders();
  const { photos } = form.content;
  const change = (next: (photos: readonly PickedMedia[]) => readonly PickedMedia[]) =>
    form.change((content) => ({ photos: next(content.photos) }));

  const picking = useAction(async (source: 'album' | 'camera', purpose?: string) => {
    if (photos.length >= maximum) return;
    const permissions = providers.read(appPermissionsProvider);
    if (purpose !== undefined && !(await mayOpenCamera(permissions, purpose))) return;
    const drafts = providers.read(draftsProvider);
    const { id } = form.draft;
    let adopting = Promise.resolve();
    const adopt = async (picked: PickedMedia) => {
      const photo = (await drafts?.adopt(picked)) ?? picked;
      // It takes seconds. By then the form may have been sent, or given up.
      if (form.draft.id === id) change((current) => withoutRepeats([...current, photo]).slice(0, maximum));
    };
    await pickImages(navigator, source, {
      ...limits,
      limit: maximum - photos.length,
      onOverflow: () => overflowText && CorvaneToast.show(overflowText),
      except: photos.map(({ origin }) => origin),
      onPicked: (photo) => {
        adopting = adopting.then(() => adopt(photo));
      },
    });
    await adopting;
  }, showFailure);
  return {
    files: photos.map(({ file }) => file),
    paths: photos.map(({ path }) => path),
    /** More may come, so the form mustn't be sent yet. */
    isPicking: picking.isBusy,
    /** Takes one with the camera. The person reads the purpose before the system asks for the permission. */
    take: (purpose: string) => void picking.run('camera', purpose),
    pick: () => void picking.run('album'),
    remove: (index: number) => change((current) => current.filter((_, place) => place !== index)),
    move: (from: number, to: number) => change((current) => moved(current, from, to)),
  };
}

const identityOf = ({ origin, path }: PickedMedia) => origin ?? path;

const withoutRepeats = (photos: readonly PickedMedia[]) =>
  photos.filter(
    (photo, place) => photos.findIndex((other) => identityOf(other) === identityOf(photo)) === place,
  );
